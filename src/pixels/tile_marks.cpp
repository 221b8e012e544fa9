/*
 * Keeps one flag for each tile of a grid, set by area and cleared when the marked tiles are
 * collected.
 */
#include "pixels/tile_marks.h"

void TTileMarks::MarkRect(const LongRect& rect) {
  const LongRect area = IntersectLongRects(rect, grid_.rect);
  // Both loops jump to the edge of the current tile, so a rectangle that starts inside a tile
  // still marks each one it touches once.
  for (int v = area.top; v < area.bottom; v = grid_.TileRectAt({v, area.left}).bottom) {
    for (int h = area.left; h < area.right; h = grid_.TileRectAt({v, h}).right)
      marks_[grid_.IndexAt({v, h})] = true;
  }
}

std::vector<LongRect> TTileMarks::TakeMarked() {
  std::vector<LongRect> tiles;
  const int across = grid_.Counts().h;
  for (int index = 0; index < std::ssize(marks_); ++index) {
    if (!marks_[index]) continue;
    marks_[index] = false;
    const LongPoint offset{index / across * grid_.tileSize.v, index % across * grid_.tileSize.h};
    tiles.push_back(grid_.TileRectAt(grid_.rect.TopLeft() + offset));
  }
  return tiles;
}
