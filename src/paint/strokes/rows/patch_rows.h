#pragma once

#include <span>

#include "pixels/rows/plane.h"

// Work in place on a patch of pixels under a brush. `size` is {rows, columns}.
namespace rows {

// The sides at which the patch's own samples are first copied one pixel outward.
struct ExtendedSides {
  bool top = false;
  bool bottom = false;
  bool left = false;
  bool right = false;
};

// Both read one sample around the block, and leave their result one row higher and one column to the left.
void SoftenPatch(Plane patch, LongPoint size, ExtendedSides sides);
void SharpenPatch(Plane patch, LongPoint size, ExtendedSides sides);

// Pixels without any coverage take the colours of a neighbour that has some.
void BleedColors(std::span<const Plane> colors, ConstPlane coverage, LongPoint size);

}  // namespace rows
