#pragma once

#include "core/geometry.h"
#include "pixels/store/tile_page.h"

// No row of a tile is longer than this.
inline constexpr int kLongestTileRow = 508;

// How a rectangle of pixels is cut into tiles, which are numbered row by row. The last column and the last
// row of tiles may be partial.
struct TileGrid {
  // Nearly square tiles of at most one page that span the width evenly. `depth` is 1, 8 or 16.
  static TileGrid For(const LongRect& rect, int depth);

  LongRect rect;
  int depth = 8;
  LongPoint tileSize;
  int rowBytes = 0;

  // Tiles down and across.
  LongPoint Counts() const;
  // The point must lie in `rect`.
  int IndexAt(LongPoint point) const;
  LongRect TileRectAt(LongPoint point) const;
  TileShape ShapeAt(LongPoint point) const;
};
