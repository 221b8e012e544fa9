#pragma once

#include <vector>

#include "pixels/tile_grid.h"

// Which tiles of a buffer still want work. None is marked at first.
class TTileMarks {
public:
  explicit TTileMarks(const TileGrid& grid) : grid_(grid), marks_(grid.Counts().v * grid.Counts().h) {}

  // What lies outside the grid is ignored.
  void MarkRect(const LongRect& rect);
  void MarkPoint(LongPoint point) { MarkRect(LongRect::At(point, {1, 1})); }
  // The marked tiles, row by row; their marks are cleared.
  std::vector<LongRect> TakeMarked();

private:
  TileGrid grid_;
  std::vector<bool> marks_;
};
