#pragma once

#include "pixels/pixel_buffer.h"

// Which values of a mask count as inside it.
enum class MaskInside { kFromHalf, kAnyNonZero };

// Sets the bits of the pixels that lie inside the magnified 8-bit mask and have one of their four neighbours
// outside; clears the others. `to` stands for `area` of the magnified image, and starts at a whole byte. Only
// the part of the mask in `source` counts. A reduction by n reads every nth sample of every nth row.
void DrawMaskOutlineZoomed(BitPlane to, const LongRect& area, const TPixelBuffer& mask,
                           const LongRect& source, MaskInside inside, int magnification);
