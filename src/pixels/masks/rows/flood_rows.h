#pragma once

#include "pixels/masks/rows/similarity_rows.h"

// Selecting in a block of similarities, whose rows have their samples side by side.
namespace rows {

inline constexpr uint8_t kFilled = 255;
// Added to the similarity of a pixel at the selection's border.
inline constexpr uint8_t kBorder = 128;

// Fills all that is fully similar and connected to the pixel, side to side.
void FloodFillFrom(Plane pixels, LongPoint size, LongPoint seed);
// The same from the counted pixels of an area of the block. Where a mask names a pixel that is not similar
// itself, one beside it may stand in.
void FloodFillFromSeeds(Plane pixels, LongPoint size, const LongRect& area, CountedPixels seeds);

// The similarities of the new border pixels, each as often as it has a selected neighbour.
struct BorderTally {
  int64_t sum = 0;
  int64_t count = 0;
};

// Makes a border pixel of each that has a filled or border pixel before or behind it. Reads one beyond the
// block.
BorderTally GrowSelected(ConstPlane from, Plane to, LongPoint size, Orientation along);

}  // namespace rows
