#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "core/counted.h"
#include "pixels/parallel.h"
#include "pixels/rows/plane.h"
#include "pixels/tile_grid.h"

class TPixelBuffer;
class TTileArray;
struct TileContents;

using PixelBufferRef = TCountedRef<TPixelBuffer>;

enum class Invert { kNo, kYes };

struct CopyOptions {
  Invert invert = Invert::kNo;
  Progress progress = Progress::kSilent;
};

// One channel of any size, in tiles. A tile is undefined (it reads as zeros), uniform (it costs nothing) or
// stored. Pixels are reached through tile_lock.h or flat_buffer.h.
//
// The depth is 1, 8 or 16 bits; 16-bit samples lie high byte first. A fill value is a byte that stands in
// every byte of the tile: 255 sets one-bit pixels and makes 16-bit samples 65535.
//
// Rectangles are clipped to the bounds; points must lie inside them. Work on many tiles uses all cores.
class TPixelBuffer : public TCountedObject {
public:
  // Every tile is undefined. More than 32767 tiles fail with kErrOutOfMemory.
  explicit TPixelBuffer(const TileGrid& grid);
  // The same pixels at another place: a change to either buffer shows in both.
  TPixelBuffer(const TPixelBuffer& source, LongPoint offset);
  ~TPixelBuffer() override;

  int Depth() const { return grid_.depth; }
  const LongRect& Bounds() const { return bounds_; }
  const TileGrid& Grid() const { return grid_; }
  // Hides the pixels outside `bounds`.
  void SetBounds(const LongRect& bounds);
  void OffsetBy(LongPoint offset);
  LongRect GetTileRectAt(LongPoint point) const;
  // Grows the rectangle outward to whole tiles.
  LongRect AlignRectToTiles(const LongRect& rect) const;

  // Differs after every change.
  uint64_t ChangeCount() const;
  // Differs after every change to the tiles under the rectangle, and is the same for a clone. Looks at no
  // pixel.
  uint64_t Fingerprint(const LongRect& rect) const;
  // The high byte of a 16-bit sample; 255 for a set bit.
  uint8_t GetPixel(LongPoint point) const;
  bool IsTileDefined(LongPoint point) const;
  // Nothing unless the tile is uniform.
  std::optional<uint8_t> GetTileFillValue(LongPoint point) const;
  // Nothing unless all tiles under the rectangle are uniform with one value. Looks at no pixel.
  std::optional<uint8_t> GetFillValue(const LongRect& rect) const;
  bool IsFilledWith(uint8_t value) const { return GetFillValue(bounds_) == value; }
  // The bytes of all pixels in stored tiles.
  int64_t GetDataSize() const;

  // For 8-bit buffers. The smallest rectangle around all that differs from the background.
  LongRect GetContentBoundsInRect(const LongRect& rect, uint8_t background) const;
  LongRect GetContentBounds(uint8_t background) const { return GetContentBoundsInRect(bounds_, background); }
  bool IsRectBelowHalf(const LongRect& rect) const;
  // Where both have pixels. They have the same depth.
  bool HasSamePixels(const TPixelBuffer& other, const LongRect& rect) const;

  void Fill(uint8_t value) { FillRect(bounds_, value); }
  void FillRect(const LongRect& rect, uint8_t value);
  void FillUndefinedTiles(uint8_t value);
  // Undefined tiles stay so. Not for one-bit buffers.
  void MapThroughTable(const MapTable& table) { MapRectThroughTable(bounds_, table); }
  void MapRectThroughTable(const LongRect& rect, const MapTable& table);
  void InvertAll() { InvertRect(bounds_); }
  void InvertRect(const LongRect& rect);
  // Only those that lie wholly inside.
  void DiscardTilesInRect(const LongRect& rect);
  // All or nothing: after a failure both buffers are as they were.
  void ExchangePixels(TPixelBuffer& other, const LongRect& rect);

  // To the same place in `destination`, converting the depth: a set bit is 0 and a clear one 255. Tiles
  // that lie alike in both are shared until one of them is written, so never copy under a write lock.
  void CopyToRect(TPixelBuffer& destination, const LongRect& rect, CopyOptions options = {}) const;
  void CopyAllTo(TPixelBuffer& destination, CopyOptions options = {}) const;
  // From this buffer as if it were moved by `offset`; `rect` is in the destination, which may be this buffer.
  void CopyOffsetTo(LongPoint offset, TPixelBuffer& destination, const LongRect& rect,
                    CopyOptions options = {}) const;
  // Costs no memory and no time for pixels.
  PixelBufferRef Clone() const;
  PixelBufferRef CloneRect(const LongRect& rect, Invert invert = Invert::kNo) const;
  // Takes over the tiles under the rectangle from a clone of this buffer. It touches no pixel and no disk:
  // work on a clone and end with this, and a failure changes nothing.
  void TakeTilesOf(const TPixelBuffer& clone, const LongRect& rect);
  void CopyDefinedTilesFrom(const TPixelBuffer& source, const LongRect& rect);
  // Every undefined tile of `destination` that the rectangle touches is taken from this buffer.
  void FillUndefinedTilesOf(TPixelBuffer& destination, const LongRect& rect) const;

private:
  friend class TTileReadLock;
  friend class TTileWriteLock;

  TileContents TileAt(LongPoint point) const;
  void SetTileAt(LongPoint point, TileContents contents);
  bool IsWholeTile(const LongRect& piece) const { return piece == grid_.TileRectAt(piece.TopLeft()); }
  // These take a piece that lies on one tile of this buffer.
  void FillPiece(const LongRect& piece, uint8_t value);
  void CopyPieceFrom(const TPixelBuffer& source, const LongRect& piece);
  void InvertPiece(const LongRect& piece);

  TileGrid grid_;
  LongRect bounds_;
  std::shared_ptr<TTileArray> tiles_;
};

// Empty bounds fail with kErrGeneral.
PixelBufferRef NewPixelBuffer(const LongRect& bounds, int depth = 8);
PixelBufferRef NewConstantPixelBuffer(const LongRect& bounds, int depth, uint8_t value);
// With the depth and the size of tiles of `model`.
PixelBufferRef NewChannelBufferLike(const LongRect& bounds, const TPixelBuffer& model);
PixelBufferRef NewMovedPixelBuffer(const TPixelBuffer& source, LongPoint offset);
