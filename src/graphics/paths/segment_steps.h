#pragma once

#include <algorithm>
#include <cstdint>

#include "foundation/geometry/subpixel.h"

// Calls visit(line, pixel) for every pixel boundary across `along` that the segment passes, from `first` up
// to but without `last`. `line` is the row or column before the boundary, and `pixel` where the segment is on
// the other axis.
void ForEachBoundaryPassed(LongPoint from, LongPoint to, Orientation along, int32_t first, int32_t last,
                           auto visit) {
  // Nudged, so that a segment does not end on a boundary or run through the corners of pixels.
  from = {from.v | 1, from.h | 1};
  to = {to.v | 1, to.h | 1};
  if (from.h != to.h) --(from.h < to.h ? from : to).h;

  if (from.Coordinate(along) > to.Coordinate(along)) std::swap(from, to);
  const Orientation across =
      along == Orientation::kHorizontal ? Orientation::kVertical : Orientation::kHorizontal;
  const int64_t start = from.Coordinate(along);
  const int64_t length = to.Coordinate(along) - start;
  const int64_t drift = int64_t{to.Coordinate(across)} - from.Coordinate(across);

  const int32_t end = std::min(last, to.Coordinate(along) >> kSubpixelShift);
  for (int32_t line = std::max(first, from.Coordinate(along) >> kSubpixelShift); line < end; ++line) {
    const int64_t product = ((line + int64_t{1}) * kSubpixelsPerPixel - start) * drift;
    const int64_t moved = product / length - (product % length < 0);
    visit(line, static_cast<int32_t>((from.Coordinate(across) + moved) >> kSubpixelShift));
  }
}
