/*
 * Works out how a rectangle is cut into tiles that fit a page, and finds the tile for a point. The
 * constructor function picks the tile size once, and the lookups divide by it, so they need a grid
 * whose rectangle is not empty.
 */
#include "pixels/tile_grid.h"

#include <algorithm>
#include <cmath>

#include "core/failure.h"
#include "pixels/store/page_memory.h"

namespace {

constexpr int kRowAlignment = 4;

int64_t DivideRoundingUp(int64_t amount, int64_t unit) {
  return (amount + unit - 1) / unit;
}

}  // namespace

TileGrid TileGrid::For(const LongRect& rect, int depth) {
  if (rect.IsEmpty()) RaiseFailure(kErrGeneral);
  if (depth != 1 && depth != 8 && depth != 16) RaiseFailure(kErrBadParameter);

  const int64_t width = rect.Width();
  const auto squareSide = static_cast<int64_t>(std::sqrt(kPageSize * 8 / depth));
  // Rounds to the nearest count of squares. With pages of 16,384 bytes, 1000 columns of 8 bits
  // give (1000 + 64) / 128 = 8 tiles across; 125 bytes each become rows of 128, and the last tile
  // keeps 104.
  const int64_t columns = std::max<int64_t>(1, (width + squareSide / 2) / squareSide);
  const int64_t evenBytes = DivideRoundingUp(DivideRoundingUp(width * depth, columns), 8);
  const auto rowBytes = static_cast<int>(
      std::min<int64_t>(kLongestTileRow, DivideRoundingUp(evenBytes, kRowAlignment) * kRowAlignment));
  const LongPoint tileSize{std::min<int>(rect.Height(), kPageSize / rowBytes),
                           std::min(rect.Width(), rowBytes * 8 / depth)};
  return {rect, depth, tileSize, rowBytes};
}

LongPoint TileGrid::Counts() const {
  return {(rect.Height() - 1) / tileSize.v + 1, (rect.Width() - 1) / tileSize.h + 1};
}

int TileGrid::IndexAt(LongPoint point) const {
  if (!rect.ContainsPoint(point)) FailProgramError();
  const LongPoint inside = point - rect.TopLeft();
  return inside.v / tileSize.v * Counts().h + inside.h / tileSize.h;
}

LongRect TileGrid::TileRectAt(LongPoint point) const {
  const LongPoint inside = point - rect.TopLeft();
  const LongPoint corner = point - LongPoint{inside.v % tileSize.v, inside.h % tileSize.h};
  return LongRect::At(corner, tileSize).Intersect(rect);
}

TileShape TileGrid::ShapeAt(LongPoint point) const {
  const LongRect tile = TileRectAt(point);
  // A partial byte at the end of a row counts as a whole one: 9 one-bit pixels take 2 bytes.
  return {tile.Height(), (tile.Width() * depth + 7) / 8, rowBytes};
}
