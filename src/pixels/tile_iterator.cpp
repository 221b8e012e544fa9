/*
 * Cuts a rectangle into pieces that stay within the tiles of one or more buffers. Each axis is cut
 * on its own into a rising list of edges, and the pieces are all combinations of neighbouring
 * edges. Tile pieces use the tile edges on both axes, bands on one only.
 */
#include "pixels/tile_iterator.h"

#include <algorithm>
#include <span>

#include "pixels/pixel_buffer.h"

namespace {

// The rectangle's two edges on one axis, and between them every edge of a tile; also after every
// `longest` pixels unless that is 0.
std::vector<int> Cuts(std::span<const TPixelBuffer* const> buffers, const LongRect& rect, Orientation axis,
                      int longest = 0) {
  const int end = rect.BottomRight().Coordinate(axis);
  std::vector<int> cuts{rect.TopLeft().Coordinate(axis)};
  // An empty axis skips the loop, and its single cut makes no piece.
  while (cuts.back() < end) {
    const int from = cuts.back();
    int length = longest > 0 ? std::min(longest, end - from) : end - from;
    for (const TPixelBuffer* buffer : buffers) {
      if (!buffer) continue;
      const int tile = buffer->Grid().tileSize.Coordinate(axis);
      // The distance to the next tile edge: with tiles of 128 that start at 10, a cut at 200 is 62
      // into its tile, so the next comes 66 later at 266. The remainder needs a `from` that is not
      // before the grid, so the rectangle must be clipped first.
      length = std::min(length, tile - (from - buffer->Grid().rect.TopLeft().Coordinate(axis)) % tile);
    }
    cuts.push_back(from + length);
  }
  return cuts;
}

}  // namespace

void TPieces::Cut(const std::vector<int>& rowCuts, const std::vector<int>& columnCuts) {
  pieces_.reserve((rowCuts.size() - 1) * (columnCuts.size() - 1));
  for (size_t row = 1; row < rowCuts.size(); ++row) {
    for (size_t column = 1; column < columnCuts.size(); ++column) {
      pieces_.push_back({rowCuts[row - 1], columnCuts[column - 1], rowCuts[row], columnCuts[column]});
    }
  }
}

TTileIterator::TTileIterator(const TPixelBuffer& buffer, const LongRect& rect)
    : TTileIterator(std::vector{&buffer}, rect) {}

TTileIterator::TTileIterator(const std::vector<const TPixelBuffer*>& buffers, const LongRect& rect) {
  LongRect inside = rect;
  for (const TPixelBuffer* buffer : buffers) {
    if (buffer) inside = IntersectLongRects(inside, buffer->Bounds());
  }
  Cut(Cuts(buffers, inside, Orientation::kVertical), Cuts(buffers, inside, Orientation::kHorizontal));
}

TBandIterator::TBandIterator(const TPixelBuffer& buffer, const LongRect& rect, int thickness,
                             Orientation along) {
  const TPixelBuffer* const buffers[] = {&buffer};
  const LongRect inside = IntersectLongRects(rect, buffer.Bounds());
  if (along == Orientation::kHorizontal) {
    // With a thickness of 50 and tiles of 128 rows, the cuts fall at 50, 100, 128 and 178, since
    // each row of tiles starts the count again.
    Cut(Cuts(buffers, inside, Orientation::kVertical, thickness), {inside.left, inside.right});
  } else {
    Cut({inside.top, inside.bottom}, Cuts(buffers, inside, Orientation::kHorizontal, thickness));
  }
}

std::vector<LongRect> BandsOf(const TPixelBuffer& channel, int thickness, Orientation along) {
  const TBandIterator bands(channel, channel.Bounds(), thickness, along);
  return {bands.begin(), bands.end()};
}
