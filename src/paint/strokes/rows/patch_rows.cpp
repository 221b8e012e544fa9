/*
 * Filters a small patch in place and spreads colours into pixels without coverage. Both filters
 * first copy the chosen sides outward, then run a 3 x 3 weighting over the patch, which therefore
 * needs a border of one sample all around. BleedColors stands apart from them and reads the
 * coverage without changing it.
 */
#include "paint/strokes/rows/patch_rows.h"

#include <array>
#include <utility>

#include "pixels/rows/arithmetic.h"
#include "pixels/rows/byte_rows.h"

namespace rows {
namespace {

void Extend(Plane patch, LongPoint size, ExtendedSides sides) {
  const auto copy = [&](LongPoint from, LongPoint step, LongPoint extent) {
    CopyRows(patch.From(from), patch.From(from + step), extent);
  };
  if (sides.top) copy({0, -1}, {-1, 0}, {1, size.h + 2});
  if (sides.bottom) copy({size.v - 1, -1}, {1, 0}, {1, size.h + 2});
  // The side columns come last and run the full extended height, so they also fill the corners,
  // from rows that may just have been copied.
  if (sides.left) copy({-1, 0}, {0, -1}, {size.v + 2, 1});
  if (sides.right) copy({-1, size.h - 1}, {0, 1}, {size.v + 2, 1});
}

// The weights are 16ths, row by row.
void Convolve(Plane patch, LongPoint size, const std::array<int, 9>& weights, int rounding) {
  for (int row = 0; row < size.v; ++row) {
    for (int i = 0; i < size.h; ++i) {
      // The result goes to the top left of the nine samples, which no later position reads, so one
      // buffer is enough.
      const Plane around = patch.From({row - 1, i - 1});
      int sum = rounding;
      for (int k = 0; k < 9; ++k) sum += weights[k] * around[{k / 3, k % 3}];
      *around.data = ClampToByte(sum >> 4);
    }
  }
}

}  // namespace

void SoftenPatch(Plane patch, LongPoint size, ExtendedSides sides) {
  Extend(patch, size, sides);
  // The weights add up to 16, so an even area keeps its value.
  Convolve(patch, size, {1, 2, 1, 2, 4, 4, 1, 0, 1}, 0);
}

void SharpenPatch(Plane patch, LongPoint size, ExtendedSides sides) {
  Extend(patch, size, sides);
  Convolve(patch, size, {-1, -1, -1, -1, 24, -2, -1, 0, -1}, 8);
}

void BleedColors(std::span<const Plane> colors, ConstPlane coverage, LongPoint size) {
  const auto bleed = [&](LongPoint from, LongPoint to) {
    if (coverage[from] == 0) std::swap(from, to);
    if (coverage[from] == 0 || coverage[to] != 0) return;
    for (const Plane& plane : colors) plane[to] = plane[from];
  };
  const auto forEachPair = [&](LongPoint apart, auto visit) {
    for (int row = 0; row < size.v - apart.v; ++row) {
      for (int i = 0; i < size.h - apart.h; ++i) visit(LongPoint{row, i}, LongPoint{row, i} + apart);
    }
  };
  // Later passes overwrite earlier ones, so a neighbour in the same row wins over one above or
  // below, and those win over a diagonal one.
  forEachPair({1, 1}, [&](LongPoint topLeft, LongPoint bottomRight) {
    bleed(topLeft, bottomRight);
    bleed({topLeft.v, bottomRight.h}, {bottomRight.v, topLeft.h});
  });
  forEachPair({1, 0}, bleed);
  forEachPair({0, 1}, bleed);
}

}  // namespace rows
