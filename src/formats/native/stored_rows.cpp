/*
 * Moves the rows of rectangles between pixel buffers and a file, raw or packed with PackBits, in
 * bands that are worked on in parallel. When reading, ReadRowTable takes the sizes of the rows,
 * PlaceRows fixes where they start, and ReadRows fills the channels. For packed output MeasureRows
 * has to run before WriteRows, which finds the place of each band by adding up the sizes of those
 * before it. Empty packedSizes mean raw rows throughout.
 */
#include "formats/native/stored_rows.h"

#include <algorithm>
#include <atomic>
#include <numeric>

#include "formats/native/file_header.h"
#include "foundation/files/disk_file.h"
#include "foundation/streams/byte_reader.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/packbits_rows.h"
#include "pixels/tile_iterator.h"

namespace native {
namespace {

// Tiles are best filled whole, but can be read in bands that stay in the processor's cache.
constexpr int kWholeTiles = 0;
constexpr int kThinBand = 32;

// The 64-bit start value sets the type of the sum. 40,000 rows of 65,535 bytes come to
// 2,621,400,000, more than an int holds.
int64_t Sum(std::span<const uint16_t> sizes) {
  return std::accumulate(sizes.begin(), sizes.end(), int64_t{0});
}

// One core's share of a transfer.
struct Band {
  // Here v counts rows and h is the bytes in one row.
  LongPoint SizeInBytes() const { return {rect.Height(), RowBytes(rect.Width(), channel->Depth())}; }
  int64_t RawSize() const { return int64_t{SizeInBytes().v} * SizeInBytes().h; }

  TPixelBuffer* channel;
  LongRect rect;
  // A view into the StoredRows, so that sizes measured for a band land there directly. That vector
  // must not be resized while bands exist.
  std::span<uint16_t> packedSizes;
  int64_t position;
};

// Lists all bands before any work starts, because the position of a band depends on those before
// it. Afterwards each band is independent and they may finish in any order. The running position
// relies on bands that come from top to bottom and have the full width of the rectangle.
void ForEachBand(std::span<const RowTransfer> transfers, int thickness,
                 const std::function<void(const Band&)>& work) {
  std::vector<Band> bands;
  for (const auto& [rows, channel] : transfers) {
    if (rows->rect.IsEmpty()) continue;
    int64_t position = rows->position;
    for (const LongRect& rect : TBandIterator(*channel, rows->rect, thickness)) {
      std::span<uint16_t> sizes = rows->packedSizes;
      // Sizes count from the top of the rectangle: if that is 10, a band that starts at 42 takes
      // its sizes from index 32.
      if (!sizes.empty()) sizes = sizes.subspan(rect.top - rows->rect.top, rect.Height());
      const Band& band = bands.emplace_back(Band{channel.Get(), rect, sizes, position});
      // For MeasureRows the sizes are not final yet, so these positions mean nothing; it does not
      // use them.
      position += sizes.empty() ? band.RawSize() : Sum(sizes);
    }
  }
  ParallelFor(static_cast<int>(bands.size()), Progress::kShown, [&](int index) { work(bands[index]); });
}

// The rows of a band as a file has them when they are raw.
class RawBand {
public:
  explicit RawBand(const Band& band) : band_(band), memory_(band.RawSize()) {}

  std::span<uint8_t> Bytes() const { return memory_.Bytes(); }
  Plane Rows() const { return {Bytes().data(), band_.SizeInBytes().h}; }

  void Load() {
    if (band_.channel->Depth() != 1) return LoadPlaneFromPixelBuffer(*band_.channel, band_.rect, Samples());
    std::ranges::fill(Bytes(), 0);  // the bits behind a row's end
    LoadPlaneFromPixelBuffer(*band_.channel, band_.rect, Bits());
  }

  // Of a band with one value all over, only one row is made.
  ConstPlane LoadForPacking() {
    // The row step of 0 below makes the packer read the same row for the whole band. Only 8-bit
    // channels are asked, as the fill writes one byte for each pixel.
    const auto value = band_.channel->Depth() == 8 ? band_.channel->GetFillValue(band_.rect) : std::nullopt;
    if (value) {
      std::fill_n(Bytes().data(), band_.rect.Width(), *value);
      return {Bytes().data(), 0};
    }
    Load();
    return Rows();
  }

  void Store() const {
    if (band_.channel->Depth() == 1) {
      StorePlaneInPixelBuffer(*band_.channel, band_.rect, ConstBitPlane(Bits()));
    } else {
      StorePlaneInPixelBuffer(*band_.channel, band_.rect, ConstPlane(Samples()));
    }
  }

private:
  // The last value is the distance between samples, 1 byte at depth 8 and 2 at 16. Depth 1 would
  // give 0 and goes through Bits() instead.
  Plane Samples() const { return {Rows().data, Rows().rowStep, band_.channel->Depth() / 8}; }
  BitPlane Bits() const { return {Rows().data, Rows().rowStep}; }

  // Must outlive this object.
  const Band& band_;
  TTempBuffer memory_;
};

}  // namespace

int64_t StoredRows::Size() const {
  if (rect.IsEmpty()) return 0;
  return packedSizes.empty() ? int64_t{rect.Height()} * RowBytes(rect.Width(), depth) : Sum(packedSizes);
}

std::vector<StoredRows> ReadRowTable(TByteReader& reader, std::span<const LongRect> rects, int depth) {
  const auto compression = static_cast<Compression>(reader.ReadUnsignedShort());
  Demand(compression == Compression::kRaw || (compression == Compression::kPacked && depth != 16));
  std::vector<StoredRows> table;
  for (const LongRect& rect : rects) {
    StoredRows& rows = table.emplace_back(StoredRows{rect, depth});
    if (compression == Compression::kRaw) continue;
    const std::vector<uint8_t> words = reader.ReadBytes(2 * rect.Height());
    rows.packedSizes.reserve(rect.Height());
    // The high byte comes first: 0x01 and 0x2C make a row of 300 bytes.
    for (size_t at = 0; at < words.size(); at += 2)
      rows.packedSizes.push_back(words[at] << 8 | words[at + 1]);
  }
  return table;
}

void PlaceRows(StoredRows& stored, TByteReader& reader, int64_t end) {
  // Even the best packing needs some bytes for each row, so a table whose total is below that
  // cannot fill the rectangle. This is found from the sizes alone, before any pixels are read.
  const int64_t fewestInRow = rows::FewestPackedBytes(RowBytes(stored.rect.Width(), stored.depth));
  Demand(stored.packedSizes.empty() || stored.Size() >= stored.rect.Height() * fewestInRow);
  stored.position = reader.GetPosition();
  Demand(stored.Size() <= end - stored.position);
  reader.Skip(stored.Size());
}

bool ReadRows(const TDiskFile& file, std::span<const RowTransfer> transfers) {
  // Bands on several cores may clear this at once. Nothing sets it again, so their order does not
  // matter.
  std::atomic<bool> isSound = true;
  ForEachBand(transfers, kWholeTiles, [&](const Band& band) {
    const RawBand raw(band);
    if (band.packedSizes.empty()) {
      file.ReadData(band.position, raw.Bytes());
    } else {
      const TTempBuffer packed(Sum(band.packedSizes));
      file.ReadData(band.position, packed.Bytes());
      if (!rows::UnpackRows(packed.Bytes(), band.packedSizes, raw.Rows(), band.SizeInBytes()))
        isSound = false;
    }
    raw.Store();
  });
  return isSound;
}

void MeasureRows(std::span<const RowTransfer> transfers) {
  // Has to come before the bands are made, which hold views of these vectors. It also marks the
  // rows as packed for a later WriteRows.
  for (const auto& [rows, channel] : transfers) rows->packedSizes.resize(rows->rect.Height());
  ForEachBand(transfers, kThinBand, [](const Band& band) {
    // The temporary RawBand lives until the end of this statement, and so does the memory that the
    // plane points to.
    rows::MeasurePackedRows(RawBand(band).LoadForPacking(), band.SizeInBytes(), band.packedSizes);
  });
}

void WriteRows(TDiskFile& file, std::span<const RowTransfer> transfers) {
  ForEachBand(transfers, kThinBand, [&](const Band& band) {
    RawBand raw(band);
    if (band.packedSizes.empty()) {
      raw.Load();
      return file.WriteData(band.position, raw.Bytes());
    }
    const LongPoint size = band.SizeInBytes();
    const TTempBuffer packed(size.v * rows::MostPackedBytes(size.h));
    // The length has to match the sizes from MeasureRows, from which the position of the next band
    // was derived; otherwise bands would overlap or leave gaps.
    const int64_t length =
        rows::PackRows(raw.LoadForPacking(), size, packed.Bytes().data(), band.packedSizes);
    file.WriteData(band.position, packed.Bytes().first(length));
  });
}

}  // namespace native
