#pragma once

#include "pixels/masks/color_range.h"

// Sets rows::kFilled in the mask for all fully similar pixels that are connected to a seed. The other pixels
// of the tiles that the flood touches get their similarity, and all other tiles 0.
void FloodSimilarPixels(const TColorRange& range, const SampleArea& seeds, TPixelBuffer& mask);
