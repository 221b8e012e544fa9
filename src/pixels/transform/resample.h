#pragma once

#include "core/geometry.h"
#include "pixels/transform/interpolation.h"

class TPixelBuffer;

// Scales the rectangle `from` of the source into the rectangle `to` of the destination. Both buffers have 8
// bits, or both have 1, which always take the nearest neighbour. Fills the progress step that is open, and
// Escape cancels.
void ResampleChannel(const TPixelBuffer& source, TPixelBuffer& destination, const LongRect& from,
                     const LongRect& to, Interpolation interpolation);
