#pragma once

#include "core/geometry.h"
#include "pixels/transform/interpolation.h"

class TPixelBuffer;

// Scales the rectangle `from` of the source into the rectangle `to` of the destination. The buffers have the
// same depth, or 16 and 8 bits. One-bit pixels always take the nearest neighbour; of 16-bit samples only the
// high bytes are interpolated. Fills the progress step that is open, and Escape cancels.
void ResampleChannel(const TPixelBuffer& source, TPixelBuffer& destination, const LongRect& from,
                     const LongRect& to, Interpolation interpolation);
