/*
 * Turns a BMP stream into a raster and back. ReadBMP takes the header, chooses a mode, allocates
 * the raster and checks the amount of data before ReadRuns or ReadRows fills it band by band. Both
 * walk through the bands in the order of the file, which begins at the bottom unless the header
 * says otherwise, and Upright turns each band over before it is stored. WriteBMP goes the other
 * way with a plain header, building its bands in parallel.
 */
#include "formats/bmp/bmp_codec.h"

#include <algorithm>
#include <numeric>

#include "core/failure.h"
#include "formats/bmp/bmp_header.h"
#include "formats/bmp/rows/bmp_rows.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "pixels/coding/pieces.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/file_rows.h"
#include "pixels/tile_iterator.h"

namespace bmp {
namespace {

constexpr int kAlphaMask = 3;

ImageMode ModeOf(const Header& header) {
  if (!header.HasTable()) return ImageMode::kRGB;
  if (!IsAllGrey(header.table)) return ImageMode::kIndexed;
  // The two entries may stand in either order, since StoreIndices looks the greys up later. With
  // greys of 0 and 200 the picture becomes greyscale, because a bitmap could not hold the 200.
  const auto [dark, light] = std::minmax(header.table.red[0], header.table.red[1]);
  return header.bits == 1 && dark == 0 && light == 255 ? ImageMode::kBitmap : ImageMode::kGreyscale;
}

// Runs can pass over any number of pixels, but no real file does that for most of a large picture.
bool HasEnoughBytes(const Header& header, int64_t bytes) {
  // Two bytes of a run give at most 255 pixels, so 255 for each byte is already generous. A
  // picture of 30000 by 30000 with 2 bytes of runs has 900000000 pixels against 4194304 + 510 and
  // is refused.
  constexpr int64_t kSmallPicture = 1 << 22;
  constexpr int64_t kLongestRun = 255;
  if (!header.HasRuns()) return header.rows * header.RowBytes() <= bytes;
  return header.rows * header.columns <= kSmallPicture + bytes * kLongestRun;
}

// In the order of the file.
std::vector<LongRect> StoredBands(const Raster& raster, const Header& header,
                                  int64_t mostBytes = GetMaxTempBufferSize()) {
  std::vector<LongRect> bands = BandsOf(*raster.channels[0], CountRowsThatFit(header.RowBytes(), mostBytes));
  // The stream is read and written straight through, so the lowest band has to come first when the
  // file begins with the bottom row.
  if (!header.isTopDown) std::ranges::reverse(bands);
  return bands;
}

// Gives a view whose first row is the top row of the band. It serves reading and writing alike,
// and the band's height must be that of the stored rows.
Plane Upright(Plane stored, const LongRect& band, const Header& header) {
  return header.isTopDown ? stored : stored.UpsideDown(band.Height());
}

void StoreIndices(Plane indices, const LongRect& band, Raster& raster) {
  // Changes the indices in place. Red alone will do, because ModeOf chooses a mode other than
  // indexed only for a table of greys. In an indexed picture the indices stay as they are.
  if (raster.mode != ImageMode::kIndexed) rows::MapRows(indices, indices, band.Size(), raster.colorTable.red);
  StorePlaneInPixelBuffer(*raster.channels[0], band, indices);
}

void ReadRuns(TByteReader& reader, const Header& header, Raster& raster) {
  const std::vector<uint8_t> runs = reader.ReadBytes(reader.Remaining());
  // One decoder serves all the bands, for a move can pass over rows into the next band. That is
  // why the bands must come in the order of the file.
  RunDecoder decoder(runs, header.bits);
  ForEachPieceInOrder(StoredBands(raster, header), [&](const LongRect& band) {
    const TFlatPixelBuffer indices(band);
    for (int row = 0; row < band.Height(); ++row) {
      if (!decoder.ReadRow({indices.Pixels().Row(row), size_t(band.Width())})) RaiseFailure(kErrEndOfFile);
    }
    StoreIndices(Upright(indices.Pixels(), band, header), band, raster);
  });
}

void StoreBitField(ConstPlane pixels, uint32_t mask, const LongRect& band, TPixelBuffer& channel) {
  for (int byte = 0; byte < pixels.columnStep; ++byte) {
    // A mask that covers one whole byte needs no shifting of bits: 0x00FF00 names byte 1, which is
    // stored as it is. This is the way of plain pictures with 24 or 32 bits.
    if (mask == 0xFFu << 8 * byte) return StorePlaneInPixelBuffer(channel, band, pixels.Shifted(byte));
  }
  const TFlatPixelBuffer values(band);
  ExtractBitField(pixels, mask, values.Pixels(), band.Size());
  values.StoreInto(channel);
}

void ReadRows(TByteReader& reader, const Header& header, Raster& raster) {
  PixelBufferRef transparency;
  if (header.masks[kAlphaMask] != 0) transparency = NewPixelBuffer(raster.Bounds());
  ForEachPieceInOrder(StoredBands(raster, header), [&](const LongRect& band) {
    const TTempBuffer memory(band.Height() * header.RowBytes());
    // Fills the whole band with the padding of its rows, so the next band begins where this one
    // ends.
    reader.ReadBytes(memory.Bytes());
    const Plane pixels =
        Upright({memory.Bytes().data(), header.RowBytes(), (header.bits + 7) / 8}, band, header);
    if (header.bits == 8) return StoreIndices(pixels, band, raster);
    if (header.HasTable()) {
      const TFlatPixelBuffer indices(band);
      // Samples of 1, 2 or 4 bits are spread to a byte each but not stretched, as they are still
      // places in the table.
      rows::ExpandSmallSamples(pixels, {.bits = header.bits}, rows::SampleRange::kAsStored, indices.Pixels(),
                               band.Size());
      return StoreIndices(indices.Pixels(), band, raster);
    }
    // The masks are in the order of the colour channels, red first, so a slot finds its mask by
    // its own number.
    for (int slot = 0; slot < raster.CountColors(); ++slot)
      StoreBitField(pixels, header.masks[slot], band, *raster.channels[slot]);
    if (transparency) StoreBitField(pixels, header.masks[kAlphaMask], band, *transparency);
  });
  // Many programs announce an alpha and leave it 0.
  if (transparency && !transparency->GetContentBounds(0).IsEmpty()) raster.SetTransparency(transparency);
}

Header HeaderFor(const Raster& raster) {
  Header header{.columns = raster.Bounds().Width(),
                .rows = raster.Bounds().Height(),
                .bits = raster.mode == ImageMode::kBitmap ? 1 : 8 * raster.CountColors(),
                .pixelsPerMeter = ToPixelsPerMeter(raster.resolution),
                .table = raster.colorTable};
  if (raster.mode == ImageMode::kIndexed) return header;
  MapTable greys = {255, 0};  // a set bit is black
  if (raster.mode != ImageMode::kBitmap) std::iota(greys.begin(), greys.end(), 0);
  header.table = {greys, greys, greys};
  return header;
}

// Brings samples of any depth to what the file holds: bits stay bits, bytes are copied, and deeper
// samples pass through a buffer of their own depth before CopyRows puts them into bytes.
void LoadSamples(const TPixelBuffer& channel, const LongRect& band, Plane to) {
  if (channel.Depth() == 1) return LoadPlaneFromPixelBuffer(channel, band, BitPlane{to.data, to.rowStep});
  if (channel.Depth() == 8) return LoadPlaneFromPixelBuffer(channel, band, to);
  TFlatPixelBuffer deep(band, channel.Depth());
  deep.LoadFrom(channel);
  rows::CopyRows(deep.Pixels(), to, band.Size());
}

std::vector<uint8_t> StoredRows(const Raster& raster, const Header& header, const LongRect& band) {
  const int colors = raster.CountColors();
  // The bytes begin as 0, which leaves the padding at the end of each row clean. One column of 24
  // bits takes 4 bytes, of which the last is padding.
  std::vector<uint8_t> bytes(band.Height() * header.RowBytes());
  const Plane pixels = Upright({bytes.data(), header.RowBytes(), colors}, band, header);
  // Blue comes first.
  for (int slot = 0; slot < colors; ++slot)
    LoadSamples(*raster.channels[slot], band, pixels.Shifted(colors - 1 - slot));
  return bytes;
}

}  // namespace
}  // namespace bmp

// ReadSignature moves the reader, so the place is restored for whoever reads next. The byte order
// stays little-endian.
bool StartsAsBMP(TByteReader& reader) {
  const int64_t start = reader.GetPosition();
  const bool isBMP = bmp::ReadSignature(reader);
  reader.Seek(start);
  return isBMP;
}

Raster ReadBMP(TByteReader& reader, int64_t mostPixels) {
  const auto header = bmp::Header::Read(reader);
  const ImageMode mode = bmp::ModeOf(header);
  // Comes before HasEnoughBytes, which multiplies the sides. Straight from the file they can be so
  // large that the product would not fit into 64 bits.
  Raster raster =
      Raster::Allocate(header.rows, header.columns, mode, mode == ImageMode::kBitmap ? 1 : 8, mostPixels);
  if (!bmp::HasEnoughBytes(header, reader.Remaining())) RaiseFailure(kErrEndOfFile);
  // Must be set before the rows are read, since StoreIndices maps greys through this table.
  raster.colorTable = header.table;
  raster.resolution = FromPixelsPerMeter(header.pixelsPerMeter);
  if (header.HasRuns()) {
    bmp::ReadRuns(reader, header, raster);
  } else {
    bmp::ReadRows(reader, header, raster);
  }
  return raster;
}

void WriteBMP(const Raster& raster, TByteWriter& writer, Progress progress) {
  const bmp::Header header = bmp::HeaderFor(raster);
  header.Write(writer);
  // Small bands in the order of the file. Each call of StoredRows fills bytes of its own and
  // merely reads the raster, so the calls can run side by side, while the writer needs the results
  // in the order of the list.
  const std::vector<LongRect> bands = bmp::StoredBands(raster, header, kBytesInPiece);
  MakePiecesInParallel(
      static_cast<int>(bands.size()), progress,
      [&](int index) { return bmp::StoredRows(raster, header, bands[index]); },
      [&](int, std::span<const uint8_t> rows) { writer.WriteBytes(rows); });
}
