/*
 * Keeps an image as a grid of tiles, where a tile has a page of pixels, a single fill value or
 * nothing yet. Methods cut a rect into pieces at the tile borders, settle filled or undefined
 * tiles from their contents where they can, and lock the pages of the rest. Filling, copying and
 * inverting come down to FillPiece, CopyPieceFrom and InvertPiece, which work on one piece. A
 * clone has its own tile array that starts with the same contents, while a moved buffer shares the
 * array itself.
 */
#include "pixels/pixel_buffer.h"

#include <algorithm>
#include <atomic>
#include <cstring>

#include "core/failure.h"
#include "pixels/rows/bit_rows.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/scratch_plane.h"
#include "pixels/store/page_memory.h"
#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"

namespace {

constexpr int64_t kMostTiles = 32767;

// Widened before the multiplication, so that a huge grid is counted rightly and can be refused.
int64_t TileCount(const TileGrid& grid) {
  return int64_t{grid.Counts().v} * grid.Counts().h;
}

// Runs before the tile array is made. An empty rect and a grid of more than 32767 tiles both fail
// here, so the count fits an int.
int CheckedTileCount(const TileGrid& grid) {
  if (grid.rect.IsEmpty()) RaiseFailure(kErrGeneral);
  if (TileCount(grid) > kMostTiles) RaiseFailure(kErrOutOfMemory);
  return static_cast<int>(TileCount(grid));
}

// A piece of 8- or 16-bit samples as a block of bytes.
Plane BytesOf(const TTileWriteLock& lock) {
  return {lock.Pixels().data, lock.Pixels().rowStep};
}

// A 16-bit piece that is 10 pixels wide is 20 bytes wide. For a depth of 1 the width would come
// out as 0, so callers treat bits apart.
LongPoint SizeInBytes(const LongRect& piece, int depth) {
  return {piece.Height(), piece.Width() * (depth / 8)};
}

// Fills one byte of the samples per turn. An 8-bit source goes into both bytes of a 16-bit sample,
// so 0xAB becomes 0xABAB and white stays white. From 16 to 8 bits there is one turn, which takes
// the first byte.
void ConvertPixels(const TTileReadLock& from, int fromDepth, Plane to, int toDepth, LongPoint size) {
  for (int byte = 0; byte < toDepth / 8; ++byte) {
    if (fromDepth == 1) {
      rows::ExpandBitsToBytes(from.Bits(), to.Shifted(byte), size);
    } else {
      rows::CopyRows(from.Pixels().Shifted(fromDepth == 16 ? byte : 0), to.Shifted(byte), size);
    }
  }
}

void ConvertPixels(const TTileReadLock& from, int fromDepth, BitPlane to, LongPoint size) {
  if (fromDepth == 1) {
    rows::CopyBitRows(from.Bits(), to, size);
  } else {
    rows::ThresholdBytesToBits(from.Pixels(), to, size);
  }
}

// The width counts bytes, not samples. Rows are compared one by one because the memory between
// them is not part of the piece.
bool AreBytesEqual(ConstPlane a, ConstPlane b, LongPoint size) {
  for (int row = 0; row < size.v; ++row) {
    if (std::memcmp(a.Row(row), b.Row(row), size.h) != 0) return false;
  }
  return true;
}

// Expanded to bytes first, so that pixels outside the piece that share a byte with it do not
// count.
bool AreBitsEqual(ConstBitPlane a, ConstBitPlane b, LongPoint size) {
  const ScratchPlane first(size);
  const ScratchPlane second(size);
  rows::ExpandBitsToBytes(a, first.Samples(), size);
  rows::ExpandBitsToBytes(b, second.Samples(), size);
  return AreBytesEqual(first.Samples(), second.Samples(), size);
}

}  // namespace

TPixelBuffer::TPixelBuffer(const TileGrid& grid)
    : grid_(grid), bounds_(grid.rect), tiles_(std::make_shared<TTileArray>(CheckedTileCount(grid))) {}

// Both buffers use one tile array from then on: what is written through one shows in the other.
TPixelBuffer::TPixelBuffer(const TPixelBuffer& source, LongPoint offset)
    : grid_(source.grid_), bounds_(source.bounds_), tiles_(source.tiles_) {
  OffsetBy(offset);
}

TPixelBuffer::~TPixelBuffer() = default;

// Only the visible part changes. The tiles outside it stay, so wider bounds can bring them back,
// but never beyond the grid.
void TPixelBuffer::SetBounds(const LongRect& bounds) {
  bounds_ = IntersectLongRects(bounds, grid_.rect);
}

// Both have to move together, as a pixel's tile is found by its place in the grid's rect.
void TPixelBuffer::OffsetBy(LongPoint offset) {
  bounds_ += offset;
  grid_.rect += offset;
}

LongRect TPixelBuffer::GetTileRectAt(LongPoint point) const {
  return grid_.TileRectAt(point).Intersect(bounds_);
}

// Joins the tiles of the first and the last pixel. The bottom right lies just outside the rect,
// hence the step back by one; an empty rect has no last pixel and is answered before.
LongRect TPixelBuffer::AlignRectToTiles(const LongRect& rect) const {
  const LongRect inside = IntersectLongRects(rect, bounds_);
  if (inside.IsEmpty()) return {};
  return GetTileRectAt(inside.TopLeft()).Union(GetTileRectAt(inside.BottomRight() - LongPoint{1, 1}));
}

uint64_t TPixelBuffer::ChangeCount() const {
  return tiles_->ChangeCount();
}

// Tells whether tiles were changed or replaced without reading a pixel. Positions count too, so
// the same tiles give another print after a move, and the order of the pieces matters.
uint64_t TPixelBuffer::Fingerprint(const LongRect& rect) const {
  uint64_t print = 1;
  const auto mix = [&print](uint64_t word) {
    print = (print ^ word) * 0x9E3779B97F4A7C15;
    print ^= print >> 29;
  };
  // The casts keep a negative coordinate within its own half: v = 2 and h = -1 give 0x2FFFFFFFF,
  // where a sign-extended h would overwrite v.
  const auto mixPoint = [&](LongPoint point) { mix(uint64_t{uint32_t(point.v)} << 32 | uint32_t(point.h)); };
  for (const LongRect& piece : TTileIterator(*this, rect)) {
    const TileContents tile = TileAt(piece.TopLeft());
    // The shift leaves the low byte to fill values.
    mix(tile.page ? tile.stamp << 8 : tile.value.value_or(0));
    mixPoint(grid_.TileRectAt(piece.TopLeft()).TopLeft());
    mixPoint(piece.TopLeft());
    mixPoint(piece.BottomRight());
  }
  return print;
}

// The lock's planes start at the point itself, so the pixel is their first. Of a 16-bit sample
// this answers the first byte. It takes a lock per call, which is slow for whole areas.
uint8_t TPixelBuffer::GetPixel(LongPoint point) const {
  const TTileReadLock lock(*this, point);
  if (Depth() == 1) return lock.Bits().IsSet({0, 0}) ? 255 : 0;
  return *lock.Pixels().data;
}

bool TPixelBuffer::IsTileDefined(LongPoint point) const {
  return TileAt(point).IsDefined();
}

// Empty for a tile with a page and also for an undefined one, so callers that treat those
// differently ask IsTileDefined as well.
std::optional<uint8_t> TPixelBuffer::GetTileFillValue(LongPoint point) const {
  return TileAt(point).value;
}

// Looks at the tiles' contents, not at pixels: a page that happens to hold one value answers
// nothing. So do an undefined tile, tiles of 255 and 0 together, and an empty rect.
std::optional<uint8_t> TPixelBuffer::GetFillValue(const LongRect& rect) const {
  std::optional<uint8_t> common;
  for (const LongRect& piece : TTileIterator(*this, rect)) {
    const std::optional<uint8_t> value = GetTileFillValue(piece.TopLeft());
    if (!value || (common && common != value)) return std::nullopt;
    common = value;
  }
  return common;
}

int64_t TPixelBuffer::GetDataSize() const {
  int64_t bytes = 0;
  for (const LongRect& piece : TTileIterator(*this, bounds_)) {
    // Filled and undefined tiles take no page and count as nothing. Rows are rounded up to bytes:
    // 9 one-bit pixels take 2.
    if (TileAt(piece.TopLeft()).page) bytes += piece.Height() * ((Depth() * piece.Width() + 7) / 8);
  }
  return bytes;
}

LongRect TPixelBuffer::GetContentBoundsInRect(const LongRect& rect, uint8_t background) const {
  LongRect content;
  for (const LongRect& piece : TTileIterator(*this, rect)) {
    // A piece inside the bounds found so far cannot widen them, so its pixels need not be read.
    if (content.ContainsRect(piece) || GetTileFillValue(piece.TopLeft()) == background) continue;
    const TTileReadLock lock(*this, piece.TopLeft());
    // The rows are searched from the piece's own corner, so the result is moved back to the
    // buffer's coordinates.
    const LongRect found =
        rows::GetBoundsNotEqualTo(lock.Pixels(), piece.Size(), background) + piece.TopLeft();
    if (!found.IsEmpty()) content = content.IsEmpty() ? found : content.Union(found);
  }
  return content;
}

// Stops at the first piece that fails. A tile filled with 127 passes and one with 128 does not; an
// empty rect passes.
bool TPixelBuffer::IsRectBelowHalf(const LongRect& rect) const {
  return std::ranges::all_of(TTileIterator(*this, rect), [this](const LongRect& piece) {
    if (const auto value = GetTileFillValue(piece.TopLeft())) return *value < 128;
    return rows::AreRowsBelowHalf(TTileReadLock(*this, piece.TopLeft()).Pixels(), piece.Size());
  });
}

// Cut at the tiles of both buffers, so that a piece lies in one tile of each. Both must have the
// same depth, as this buffer's depth decides how the two are read.
bool TPixelBuffer::HasSamePixels(const TPixelBuffer& other, const LongRect& rect) const {
  std::atomic<bool> isSame = true;
  ForEachPieceInParallel(TTileIterator({this, &other}, rect), Progress::kSilent, [&](const LongRect& piece) {
    // Once a difference is found, the pieces still to come return at once.
    if (!isSame) return;
    const LongPoint corner = piece.TopLeft();
    const auto page = TileAt(corner).page;
    // One page at the same place needs no comparison. The test for a page matters because two
    // filled tiles both have none, whatever their values; the test of the tile rects matters
    // because one page shows other pixels here when its tile starts elsewhere.
    if (page && page == other.TileAt(corner).page &&
        grid_.TileRectAt(corner) == other.grid_.TileRectAt(corner))
      return;
    const TTileReadLock mine(*this, corner);
    const TTileReadLock theirs(other, corner);
    if (Depth() == 1 ? !AreBitsEqual(mine.Bits(), theirs.Bits(), piece.Size())
                     : !AreBytesEqual(mine.Pixels(), theirs.Pixels(), SizeInBytes(piece, Depth())))
      isSame = false;
  });
  return isSame;
}

void TPixelBuffer::FillRect(const LongRect& rect, uint8_t value) {
  for (const LongRect& piece : TTileIterator(*this, rect)) FillPiece(piece, value);
}

void TPixelBuffer::FillUndefinedTiles(uint8_t value) {
  for (const LongRect& piece : TTileIterator(*this, bounds_)) {
    if (!IsTileDefined(piece.TopLeft())) SetTileAt(piece.TopLeft(), {.value = value});
  }
}

// Undefined tiles stay undefined, and a filled tile needs a single look into the table. One-bit
// pixels are a program error.
void TPixelBuffer::MapRectThroughTable(const LongRect& rect, const MapTable& table) {
  if (Depth() == 1) FailProgramError();
  ForEachPieceInParallel(TTileIterator(*this, rect), Progress::kSilent, [&](const LongRect& piece) {
    if (!IsTileDefined(piece.TopLeft())) return;
    if (const auto value = GetTileFillValue(piece.TopLeft())) return FillPiece(piece, table[*value]);
    const TTileWriteLock lock(*this, piece.TopLeft());
    (Depth() == 16 ? rows::MapWordRows : rows::MapRows)(lock.Pixels(), lock.Pixels(), piece.Size(), table);
  });
}

void TPixelBuffer::InvertRect(const LongRect& rect) {
  ForEachPieceInParallel(TTileIterator(*this, rect), Progress::kSilent,
                         [this](const LongRect& piece) { InvertPiece(piece); });
}

void TPixelBuffer::DiscardTilesInRect(const LongRect& rect) {
  for (const LongRect& piece : TTileIterator(*this, rect)) {
    // A tile that the rect covers in part still holds pixels that were not given up.
    if (IsWholeTile(piece)) SetTileAt(piece.TopLeft(), {});
  }
}

// Each clone first receives the other buffer's pixels; then the buffers take over the clones'
// tiles. A failure while copying thus leaves both buffers as they were.
void TPixelBuffer::ExchangePixels(TPixelBuffer& other, const LongRect& rect) {
  const PixelBufferRef mine = Clone();
  const PixelBufferRef theirs = other.Clone();
  other.CopyToRect(*mine, rect);
  CopyToRect(*theirs, rect);
  TakeTilesOf(*mine, rect);
  other.TakeTilesOf(*theirs, rect);
}

void TPixelBuffer::CopyToRect(TPixelBuffer& destination, const LongRect& rect, CopyOptions options) const {
  // With a shared tile array, pieces could read what others have just written. The clone has an
  // array of its own, so this calls itself once at most.
  if (tiles_ == destination.tiles_) return Clone()->CopyToRect(destination, rect, options);

  // Cut along the destination's tiles, so that no two threads write to the same one.
  const TTileIterator pieces(destination, IntersectLongRects(rect, bounds_));
  ForEachPieceInParallel(pieces, options.progress, [&](const LongRect& piece) {
    destination.CopyPieceFrom(*this, piece);
    if (options.invert == Invert::kYes) destination.InvertPiece(piece);
  });
}

void TPixelBuffer::CopyAllTo(TPixelBuffer& destination, CopyOptions options) const {
  CopyToRect(destination, bounds_, options);
}

// The rect is in the destination's coordinates: with an offset of 10 across, the source pixel at 5
// lands at 15. The moved buffer shares the tile array, so CopyToRect still notices a copy within
// one image.
void TPixelBuffer::CopyOffsetTo(LongPoint offset, TPixelBuffer& destination, const LongRect& rect,
                                CopyOptions options) const {
  NewMovedPixelBuffer(*this, offset)->CopyToRect(destination, rect, options);
}

// Copies the tiles' contents, not their pixels, so pages are shared at first. Goes through the
// whole grid, including tiles outside the bounds.
PixelBufferRef TPixelBuffer::Clone() const {
  auto clone = MakeCounted<TPixelBuffer>(grid_);
  clone->bounds_ = bounds_;
  for (int index = 0; index < TileCount(grid_); ++index) clone->tiles_->Set(index, tiles_->Get(index));
  return clone;
}

// Parts of the rect outside this buffer's bounds are not copied.
PixelBufferRef TPixelBuffer::CloneRect(const LongRect& rect, Invert invert) const {
  PixelBufferRef clone = NewPixelBuffer(rect, Depth());
  CopyToRect(*clone, rect, {.invert = invert});
  return clone;
}

// A piece lies in one tile of each buffer, so asking at its corner answers for all of it.
void TPixelBuffer::CopyDefinedTilesFrom(const TPixelBuffer& source, const LongRect& rect) {
  for (const LongRect& piece : TTileIterator({this, &source}, rect)) {
    if (source.IsTileDefined(piece.TopLeft())) CopyPieceFrom(source, piece);
  }
}

void TPixelBuffer::FillUndefinedTilesOf(TPixelBuffer& destination, const LongRect& rect) const {
  // Widened to whole tiles of the destination, because a tile counts as defined once any piece of
  // it is written, and the rest would then be passed over later.
  const LongRect tiles = IntersectLongRects(destination.AlignRectToTiles(rect), bounds_);
  for (const LongRect& piece : TTileIterator(destination, tiles)) {
    if (!destination.IsTileDefined(piece.TopLeft())) destination.CopyPieceFrom(*this, piece);
  }
}

TileContents TPixelBuffer::TileAt(LongPoint point) const {
  return tiles_->Get(grid_.IndexAt(point));
}

void TPixelBuffer::SetTileAt(LongPoint point, TileContents contents) {
  tiles_->Set(grid_.IndexAt(point), std::move(contents));
}

// The piece must lie in one tile. A whole tile drops its page and keeps just the value; a part
// that already has the value is left, which spares making a page.
void TPixelBuffer::FillPiece(const LongRect& piece, uint8_t value) {
  if (IsWholeTile(piece)) return SetTileAt(piece.TopLeft(), {.value = value});
  if (GetTileFillValue(piece.TopLeft()) == value) return;

  const TTileWriteLock lock(*this, piece.TopLeft());
  if (Depth() == 1) {
    rows::FillBitRows(lock.Bits(), piece.Size(), value);
  } else {
    // Fills bytes, so in 16 bits a value of 0x80 becomes 0x8080.
    rows::FillRows(BytesOf(lock), SizeInBytes(piece, Depth()), value);
  }
}

// Takes the cheapest way that fits: share the tile, fill with one value, or convert pixels. The
// piece lies in one tile of this buffer but may span several of the source.
void TPixelBuffer::CopyPieceFrom(const TPixelBuffer& source, const LongRect& piece) {
  const LongPoint corner = piece.TopLeft();
  if (source.Depth() == Depth()) {
    // A shared page is read with this buffer's row length, so the two must agree. An undefined
    // tile is passed on as undefined.
    if (IsWholeTile(piece) && source.IsWholeTile(piece) && source.grid_.rowBytes == grid_.rowBytes) {
      return SetTileAt(corner, source.TileAt(corner));
    }
    if (const auto value = source.GetFillValue(piece)) return FillPiece(piece, *value);
  }

  // Fetch all of the source first, so that a failure leaves the tile as it was.
  const TTileIterator parts(source, piece);
  std::vector<TTileReadLock> sources;
  // One lock for each part, in the order in which the loop below goes through the same parts
  // again.
  for (const LongRect& part : parts) sources.emplace_back(source, part.TopLeft());

  const TTileWriteLock to = TTileWriteLock::Replacing(*this, piece);
  auto from = sources.begin();
  for (const LongRect& part : parts) {
    // Where the part belongs within the piece, as the target's planes start at the piece's corner.
    const LongPoint offset = part.TopLeft() - corner;
    if (Depth() == 1) {
      ConvertPixels(*from++, source.Depth(), to.Bits().From(offset), part.Size());
    } else {
      ConvertPixels(*from++, source.Depth(), to.Pixels().From(offset), Depth(), part.Size());
    }
  }
}

void TPixelBuffer::InvertPiece(const LongRect& piece) {
  if (!IsTileDefined(piece.TopLeft())) return;
  // Inverting a fill value gives another one, 200 becoming 55, so a whole tile stays without a
  // page.
  if (const auto value = GetTileFillValue(piece.TopLeft())) return FillPiece(piece, 255 - *value);

  const TTileWriteLock lock(*this, piece.TopLeft());
  if (Depth() == 1) {
    rows::InvertBitRows(lock.Bits(), piece.Size());
  } else {
    // Inverting both bytes inverts a 16-bit sample: 0x1234 becomes 0xEDCB.
    rows::InvertRows(BytesOf(lock), SizeInBytes(piece, Depth()));
  }
}

// Takes whole tiles, even where the rect covers them in part. So the clone must come from this
// buffer, with the same grid, and hold its current pixels outside the rect.
void TPixelBuffer::TakeTilesOf(const TPixelBuffer& clone, const LongRect& rect) {
  for (const LongRect& piece : TTileIterator(*this, rect)) {
    SetTileAt(piece.TopLeft(), clone.TileAt(piece.TopLeft()));
  }
}

PixelBufferRef NewPixelBuffer(const LongRect& bounds, int depth) {
  return MakeCounted<TPixelBuffer>(TileGrid::For(bounds, depth));
}

PixelBufferRef NewConstantPixelBuffer(const LongRect& bounds, int depth, uint8_t value) {
  PixelBufferRef buffer = NewPixelBuffer(bounds, depth);
  buffer->Fill(value);
  return buffer;
}

// Keeps the model's depth and row length and changes just the rect, which is what CopyPieceFrom
// needs to share whole tiles between the two.
PixelBufferRef NewChannelBufferLike(const LongRect& bounds, const TPixelBuffer& model) {
  TileGrid grid = model.Grid();
  grid.rect = bounds;
  return MakeCounted<TPixelBuffer>(grid);
}

PixelBufferRef NewMovedPixelBuffer(const TPixelBuffer& source, LongPoint offset) {
  return MakeCounted<TPixelBuffer>(source, offset);
}
