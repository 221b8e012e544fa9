/*
 * Copies pixels between a tiled buffer and flat planes in both directions. An area is cut into
 * pieces along the tiles, and each is copied under its own lock, on several cores when the area is
 * large. Bitmaps expand to a byte per pixel unless the plane holds bits, and 16-bit samples are
 * copied one byte at a time, so that their order can be swapped. TFlatPixelBuffer puts its own
 * memory behind these functions.
 */
#include "pixels/flat_buffer.h"

#include <algorithm>

#include "core/failure.h"
#include "core/region.h"
#include "pixels/image_limits.h"
#include "pixels/rows/bit_rows.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"

namespace {

int SampleBytes(const TPixelBuffer& buffer) {
  return buffer.Depth() == 16 ? 2 : 1;
}

// Where byte `byte` of a tile's sample lies in the plane's.
int PlaceOfByte(const TPixelBuffer& buffer, int byte, SampleOrder order) {
  // With the low byte first, bytes 0 and 1 of a 16-bit sample change places. A sample of one byte
  // stays at 0 in either order.
  return order == SampleOrder::kHighByteFirst ? byte : SampleBytes(buffer) - 1 - byte;
}

// `work` also gets the piece's place in the plane.
template <typename Work>
void ForEachPiece(const TPixelBuffer& buffer, const LongRect& area, Work work) {
  // Less is copied sooner than other cores wake up.
  constexpr int64_t kLeastPixelsForAllCores = 256 * 256;
  const TTileIterator pieces(buffer, area);
  const auto workOn = [&](const LongRect& piece) { work(piece, piece.TopLeft() - area.TopLeft()); };
  // Widened before multiplying, so that a huge area does not overflow.
  if (int64_t{area.Height()} * area.Width() >= kLeastPixelsForAllCores) {
    return ForEachPieceInParallel(pieces, Progress::kSilent, workOn);
  }
  for (const LongRect& piece : pieces) workOn(piece);
}

void LoadInside(const TPixelBuffer& buffer, const LongRect& area, Plane to, SampleOrder order) {
  ForEachPiece(buffer, area, [&](const LongRect& piece, LongPoint place) {
    const TTileReadLock lock(buffer, piece.TopLeft());
    if (buffer.Depth() == 1) return rows::ExpandBitsToBytes(lock.Bits(), to.From(place), piece.Size());
    for (int byte = 0; byte < SampleBytes(buffer); ++byte) {
      rows::CopyRows(lock.Pixels().Shifted(byte), to.From(place).Shifted(PlaceOfByte(buffer, byte, order)),
                     piece.Size());
    }
  });
}

// Repeats the first and the last row of `filled` outward to the first and the last of `size`.
void RepeatRows(Plane pixels, LongPoint size, const LongRect& filled) {
  const auto repeat = [&](int row, int first, int count) {
    // A row step of 0 makes every row that is read from this plane the same edge row.
    const ConstPlane edge{&pixels[{row, filled.left}], 0, pixels.columnStep};
    if (count > 0) rows::CopyRows(edge, pixels.From({first, filled.left}), {count, filled.Width()});
  };
  repeat(filled.top, 0, filled.top);
  repeat(filled.bottom - 1, filled.bottom, size.v - filled.bottom);
}

void LoadRepeatingEdges(const TPixelBuffer& buffer, const LongRect& area, Plane to, SampleOrder order) {
  // Never empty, even when the area misses the buffer altogether.
  const LongPoint one{1, 1};
  // One less in height and width, so that pinning a point to it gives a pixel of the buffer and
  // not the border past the last one.
  const LongRect pixels = LongRect::At(buffer.Bounds().TopLeft(), buffer.Bounds().Size() - one);
  // In one direction, with a buffer from 0 to 100: an area from -20 to 130 gives 0 to 100, and one
  // from 200 to 250 misses it and gives 99 to 100, the last pixel.
  const LongRect nearest =
      LongRect::FromPoints(pixels.Pin(area.TopLeft()), pixels.Pin(area.BottomRight() - one) + one);
  // Where the loaded part goes in the plane. In the first example it is 20; in the second, 99 -
  // 200 = -101 is pinned to 0, without which the pixel would land outside the plane.
  const LongPoint place =
      LongRect::OfSize(area.Size() - nearest.Size()).Pin(nearest.TopLeft() - area.TopLeft());
  LoadInside(buffer, nearest, to.From(place), order);

  const LongRect filled = LongRect::At(place, nearest.Size());
  for (int byte = 0; byte < SampleBytes(buffer); ++byte) {
    // Sideways first, by swapping rows and columns, and only for the rows that were loaded. The
    // second call then copies rows of full width up and down, which also fills the corners.
    RepeatRows(to.Shifted(byte).Transposed(), {area.Width(), area.Height()},
               {filled.left, filled.top, filled.right, filled.bottom});
    RepeatRows(to.Shifted(byte), area.Size(), {filled.top, 0, filled.bottom, area.Width()});
  }
}

void FillOutside(const TPixelBuffer& buffer, const LongRect& area, Plane to, uint8_t value) {
  for (const LongRect& margin : (Region(area) - buffer.Bounds()).Rects()) {
    // Both bytes of a 16-bit sample get the value, so 255 becomes 65535.
    for (int byte = 0; byte < SampleBytes(buffer); ++byte) {
      rows::FillRows(to.From(margin.TopLeft() - area.TopLeft()).Shifted(byte), margin.Size(), value);
    }
  }
}

}  // namespace

void LoadPlaneFromPixelBuffer(const TPixelBuffer& buffer, const LongRect& area, Plane to, OutsideMode outside,
                              SampleOrder order) {
  // Must come first: repeating edges loads at least one pixel, which an empty plane has no room
  // for.
  if (area.IsEmpty()) return;
  if (outside.kind == OutsideMode::kRepeatEdge) return LoadRepeatingEdges(buffer, area, to, order);
  // With neither kind, the plane keeps what it held outside the buffer.
  if (outside.kind == OutsideMode::kFill) FillOutside(buffer, area, to, outside.value);
  LoadInside(buffer, area, to, order);
}

void StorePlaneInPixelBuffer(TPixelBuffer& buffer, const LongRect& area, ConstPlane from, SampleOrder order) {
  ForEachPiece(buffer, area, [&](const LongRect& piece, LongPoint place) {
    // Only for depth 8, where a single byte describes the whole pixel.
    if (buffer.Depth() == 8) {
      if (const auto value = rows::UniformRowsValue(from.From(place), piece.Size())) {
        return buffer.FillRect(piece, *value);
      }
    }
    // The whole piece is overwritten, so its old pixels are not needed.
    const TTileWriteLock lock = TTileWriteLock::Replacing(buffer, piece);
    if (buffer.Depth() == 1) return rows::ThresholdBytesToBits(from.From(place), lock.Bits(), piece.Size());
    for (int byte = 0; byte < SampleBytes(buffer); ++byte) {
      rows::CopyRows(from.From(place).Shifted(PlaceOfByte(buffer, byte, order)), lock.Pixels().Shifted(byte),
                     piece.Size());
    }
  });
}

void LoadPlaneFromPixelBuffer(const TPixelBuffer& buffer, const LongRect& area, BitPlane to) {
  if (buffer.Depth() != 1) FailProgramError();
  // In order: neighbouring pieces may share a byte of the plane.
  for (const LongRect& piece : TTileIterator(buffer, area)) {
    const TTileReadLock lock(buffer, piece.TopLeft());
    rows::CopyBitRows(lock.Bits(), to.From(piece.TopLeft() - area.TopLeft()), piece.Size());
  }
}

void StorePlaneInPixelBuffer(TPixelBuffer& buffer, const LongRect& area, ConstBitPlane from) {
  if (buffer.Depth() != 1) FailProgramError();
  // Several cores are fine in this direction, since bytes of the plane that pieces share are only
  // read.
  ForEachPiece(buffer, area, [&](const LongRect& piece, LongPoint place) {
    rows::CopyBitRows(from.From(place), TTileWriteLock::Replacing(buffer, piece).Bits(), piece.Size());
  });
}

int CountRowsThatFit(int64_t rowBytes, int64_t mostBytes) {
  // At least one row, even when it is larger than the budget: 1000000 bytes hold 333 rows of 3000,
  // and still 1 of 4000000. `rowBytes` must not be 0.
  return static_cast<int>(std::clamp<int64_t>(mostBytes / rowBytes, 1, kMaxImageSide));
}

// The bytes start out undefined, so they must be written before they are read.
TTempBuffer::TTempBuffer(int64_t size)
    : charge_(size), size_(size), bytes_(std::make_unique_for_overwrite<uint8_t[]>(size)) {}

TFlatPixelBuffer::TFlatPixelBuffer(const LongRect& bounds, int depth)
    : bounds_(bounds),
      largestSize_(bounds.Size()),
      depth_(depth),
      rowBytes_((ptrdiff_t{bounds.Width()} * depth + 7) / 8),
      memory_(rowBytes_ * bounds.Height()) {}

// Neither the memory nor the row length changes, so any bounds up to the first size fit. The
// pixels are not moved, and need loading again for a new place.
void TFlatPixelBuffer::SetBounds(const LongRect& bounds) {
  if (bounds.Height() > largestSize_.v || bounds.Width() > largestSize_.h) FailProgramError();
  bounds_ = bounds;
}

Plane TFlatPixelBuffer::Pixels() const {
  return {memory_.Bytes().data(), rowBytes_, depth_ == 16 ? 2 : 1};
}

void TFlatPixelBuffer::Fill(uint8_t value) {
  std::ranges::fill(memory_.Bytes(), value);
}

void TFlatPixelBuffer::LoadFrom(const TPixelBuffer& buffer, OutsideMode outside) {
  if (buffer.Depth() != depth_) FailProgramError();
  if (depth_ != 1) return LoadPlaneFromPixelBuffer(buffer, bounds_, Pixels(), outside);

  if (outside.kind == OutsideMode::kRepeatEdge) FailProgramError();
  // Fills all the memory, so it must come before the load, which then overwrites what lies inside
  // the buffer. One byte covers eight pixels here.
  if (outside.kind == OutsideMode::kFill) Fill(outside.value);
  LoadPlaneFromPixelBuffer(buffer, bounds_, Bits());
}

void TFlatPixelBuffer::StoreInto(TPixelBuffer& buffer) const {
  if (buffer.Depth() != depth_) FailProgramError();
  if (depth_ == 1) {
    StorePlaneInPixelBuffer(buffer, bounds_, ConstBitPlane(Bits()));
  } else {
    StorePlaneInPixelBuffer(buffer, bounds_, ConstPlane(Pixels()));
  }
}
