#pragma once

#include "pixels/pixel_buffer.h"
#include "pixels/rows/plane.h"
#include "pixels/store/tile_array.h"

// While a lock lives, the pixels from its point to the bottom and right edges of that point's tile are in
// memory. Taking one can fail when the scratch disk does. Any thread may lock, and several may write
// different pixels of one tile.

class TTileReadLock {
public:
  TTileReadLock(const TPixelBuffer& buffer, LongPoint point);

  // The row step is 0 when the tile is uniform. Of 16-bit samples these are the high bytes.
  ConstPlane Pixels() const { return pixels_; }
  ConstBitPlane Bits() const { return {pixels_.data, pixels_.rowStep, bitOffset_}; }

private:
  TPagePin pin_;
  ConstPlane pixels_;
  int bitOffset_;
};

class TTileWriteLock {
public:
  TTileWriteLock(TPixelBuffer& buffer, LongPoint point)
      : TTileWriteLock(buffer, point, TileAccess::kChange) {}
  // For a caller that writes every pixel of the piece and reads none: a whole tile is then not fetched.
  // Take it last, after all that can fail.
  static TTileWriteLock Replacing(TPixelBuffer& buffer, const LongRect& piece);

  Plane Pixels() const { return pixels_; }
  BitPlane Bits() const { return {pixels_.data, pixels_.rowStep, bitOffset_}; }

private:
  TTileWriteLock(TPixelBuffer& buffer, LongPoint point, TileAccess access);

  TPagePin pin_;
  Plane pixels_;
  int bitOffset_;
};
