/*
 * Turns a point of a buffer into a plane that starts at its pixel, with the page pinned for as
 * long as the lock lives. Reading a tile without a page pins nothing and uses a shared row of its
 * value instead, while writing always asks the tile array for a page.
 */
#include "pixels/tile_lock.h"

#include <array>

namespace {

// Stands in for every row of a uniform tile.
const uint8_t* UniformRow(uint8_t value) {
  // Built once, on first use, even if several threads get here together. It is never changed
  // afterwards, so locks may keep pointers into it.
  static const auto kRows = [] {
    std::array<std::array<uint8_t, kLongestTileRow>, 256> all;
    for (int i = 0; i < 256; ++i) all[i].fill(static_cast<uint8_t>(i));
    return all;
  }();
  return kRows[value].data();
}

LongPoint PlaceInTile(const TileGrid& grid, LongPoint point) {
  return point - grid.TileRectAt(point).TopLeft();
}

int BitOffset(const TileGrid& grid, LongPoint point) {
  return PlaceInTile(grid, point).h * grid.depth % 8;
}

template <typename Byte>
BasicPlane<Byte> PlaneAt(Byte* tile, int rowStep, const TileGrid& grid, LongPoint point) {
  const LongPoint place = PlaceInTile(grid, point);
  return {tile + place.v * rowStep + place.h * grid.depth / 8, rowStep, grid.depth == 16 ? 2 : 1};
}

}  // namespace

TTileReadLock::TTileReadLock(const TPixelBuffer& buffer, LongPoint point)
    : bitOffset_(BitOffset(buffer.grid_, point)) {
  const TileContents contents = buffer.TileAt(point);
  if (contents.page) {
    pin_ = TPagePin(contents.page, TileAccess::kRead);
    pixels_ = PlaneAt<const uint8_t>(pin_.Bytes(), buffer.grid_.rowBytes, buffer.grid_, point);
  } else {
    // With a row step of 0 every row reads the same bytes, and a row of the longest tile is enough
    // for any column.
    pixels_ = PlaneAt(UniformRow(contents.value.value_or(0)), 0, buffer.grid_, point);
  }
}

TTileWriteLock::TTileWriteLock(TPixelBuffer& buffer, LongPoint point, TileAccess access)
    : pin_(buffer.tiles_->PinForWriting(buffer.grid_.IndexAt(point), buffer.grid_.ShapeAt(point), access)),
      pixels_(PlaneAt(pin_.Bytes(), buffer.grid_.rowBytes, buffer.grid_, point)),
      bitOffset_(BitOffset(buffer.grid_, point)) {}

TTileWriteLock TTileWriteLock::Replacing(TPixelBuffer& buffer, const LongRect& piece) {
  return {buffer, piece.TopLeft(), buffer.IsWholeTile(piece) ? TileAccess::kReplace : TileAccess::kChange};
}
