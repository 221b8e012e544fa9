#pragma once

#include <vector>

#include "core/geometry.h"

class TPixelBuffer;

// A rectangle cut into pieces, row by row and from left to right.
class TPieces {
public:
  auto begin() const { return pieces_.begin(); }
  auto end() const { return pieces_.end(); }

protected:
  // The cuts include both edges of the rectangle.
  void Cut(const std::vector<int>& rowCuts, const std::vector<int>& columnCuts);

private:
  std::vector<LongRect> pieces_;
};

// The pieces of a rectangle that each fall on one tile, as far as they lie inside the buffer.
class TTileIterator : public TPieces {
public:
  TTileIterator(const TPixelBuffer& buffer, const LongRect& rect);
  // On one tile of every buffer, and inside them all. Null buffers do not count.
  TTileIterator(const std::vector<const TPixelBuffer*>& buffers, const LongRect& rect);
};

// Bands across the whole rectangle that never reach into a second row of tiles.
class TBandIterator : public TPieces {
public:
  // At most `thickness` rows each; 0 takes whole rows of tiles. Vertical bands are made of columns.
  TBandIterator(const TPixelBuffer& buffer, const LongRect& rect, int thickness = 0,
                Orientation along = Orientation::kHorizontal);
};

// A whole channel as such bands, in order: how its rows go into a stream and come out of one.
std::vector<LongRect> BandsOf(const TPixelBuffer& channel, int thickness = 0,
                              Orientation along = Orientation::kHorizontal);
