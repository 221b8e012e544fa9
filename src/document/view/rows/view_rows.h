#pragma once

#include <array>
#include <cstdint>

#include "pixels/rows/convert_rows.h"
#include "pixels/rows/pixel_plane.h"
#include "pixels/rows/plane.h"

// What an image view needs beside the routines of pixels/rows/display_rows.h. `size` is {rows, columns}, and
// the samples of a row are neighbours.
namespace rows {

// The mean of each block of `reduction` by `reduction`, in which a sample counts by its weight. `size` is the
// source's, and may cut the last blocks short.
void BoxReduceWeighted(ConstPlane from, ConstPlane weights, Plane to, LongPoint size, int reduction);

// From L, a and b to red, green and blue, in place. Within a level of what ColorSpec gives.
void LabPlanesToRGB(const ColorPlanes& colors, LongPoint size);

// Sets the bit of each sample that is at least `least` while one of its four neighbours is not, and clears
// the others. `from` has one more sample on every side; `to` starts at a whole byte.
void MarkEdges(ConstPlane from, BitPlane to, LongPoint size, uint8_t least);

struct Dashes {
  std::array<uint8_t, 8> pattern;  // a set bit is black, a clear one white
  LongPoint phase;                 // where the block's corner lies on the pattern; not negative
  int scale = 1;                   // pixels to a bit
};

// These two change only the pixels whose bit is set.
void DrawEdgeMask(ConstBitPlane edges, PixelPlane to, LongPoint size, const Dashes& dashes);
// Black on what is light and white on what is dark: inverting would leave a middle grey as it is.
void DrawInContrast(ConstBitPlane marks, PixelPlane to, LongPoint size);

}  // namespace rows
