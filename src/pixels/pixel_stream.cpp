/*
 * Writes a pixel buffer to a byte stream and reads it back. A header of bounds and depth comes
 * first, then bands of rows from top to bottom, each led by a flag that tells packed from plain.
 * Both directions cut the buffer into the same StreamBand objects, which hold the bytes between
 * the stream and the tiles, so neither the number nor the height of the bands is stored.
 */
#include "pixels/pixel_stream.h"

#include <algorithm>
#include <numeric>
#include <vector>

#include "codes/pixels.h"
#include "core/failure.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/packbits_rows.h"

namespace {

// Part of the format: the reader finds the band limits from this number alone, so another value
// would misread streams of taller buffers.
constexpr int32_t kRowsInStreamBand = 16384;

// Some rows of a buffer, without gaps between them.
struct StreamBand {
  // The intersection shortens the last band. Rows are rounded up to whole bytes: 9 one-bit pixels
  // take 2. The members build on each other, so they must stay declared in this order.
  StreamBand(const TPixelBuffer& buffer, int32_t top)
      : area(buffer.Bounds().Intersect(
            {top, buffer.Bounds().left, top + kRowsInStreamBand, buffer.Bounds().right})),
        size{area.Height(), (area.Width() * buffer.Depth() + 7) / 8},
        bytes(size_t(size.v) * size_t(size.h)),
        rowSizes(size_t(size.v)) {}

  Plane Rows() { return {bytes.data(), size.h}; }
  // The step would be 0 for one-bit buffers, which go through Bits() instead.
  Plane Samples(int depth) { return {bytes.data(), size.h, depth / 8}; }
  BitPlane Bits() { return {bytes.data(), size.h}; }

  LongRect area;
  LongPoint size;  // rows, and bytes in each
  std::vector<uint8_t> bytes;
  std::vector<uint16_t> rowSizes;
};

void WriteStreamBand(StreamBand& band, TByteWriter& writer) {
  std::vector<uint8_t> packed(size_t(rows::MeasurePackedRows(band.Rows(), band.size, band.rowSizes)));
  // Packing must pay for the two bytes of length per row as well; a tie is written plain.
  const bool packs = 2 * band.rowSizes.size() + packed.size() < band.bytes.size();
  writer.WriteBoolean(packs);
  if (!packs) return writer.WriteBytes(band.bytes);

  rows::PackRows(band.Rows(), band.size, packed.data(), band.rowSizes);
  for (const uint16_t size : band.rowSizes) writer.WriteShort(size);
  writer.WriteBytes(packed);
}

void ReadStreamBand(StreamBand& band, TByteReader& reader) {
  if (!reader.ReadBoolean()) return reader.ReadBytes(band.bytes);

  for (uint16_t& size : band.rowSizes) size = reader.ReadUnsignedShort();
  // All lengths stand before the first row, so their sum tells how much to read at once.
  const auto packed =
      reader.ReadBytes(std::accumulate(band.rowSizes.begin(), band.rowSizes.end(), int64_t{0}));
  if (!rows::UnpackRows(packed, band.rowSizes, band.Rows(), band.size)) RaiseFailure(kErrBadPackedRow);
}

}  // namespace

void WriteToStream(const TPixelBuffer& buffer, TByteWriter& writer) {
  writer.WriteLongRect(buffer.Bounds());
  writer.WriteShort(uint16_t(buffer.Depth()));
  for (int32_t top = buffer.Bounds().top; top < buffer.Bounds().bottom; top += kRowsInStreamBand) {
    StreamBand band(buffer, top);
    if (buffer.Depth() == 1) {
      LoadPlaneFromPixelBuffer(buffer, band.area, band.Bits());
    } else {
      LoadPlaneFromPixelBuffer(buffer, band.area, band.Samples(buffer.Depth()));
    }
    WriteStreamBand(band, writer);
  }
}

void ReadFromStream(TPixelBuffer& buffer, TByteReader& reader) {
  // The rectangle is read before the depth, in the order they were written.
  if (reader.ReadLongRect() != buffer.Bounds() || reader.ReadShort() != buffer.Depth()) {
    RaiseFailure(kErrDamagedData);
  }
  for (int32_t top = buffer.Bounds().top; top < buffer.Bounds().bottom; top += kRowsInStreamBand) {
    StreamBand band(buffer, top);
    ReadStreamBand(band, reader);
    if (buffer.Depth() == 1) {
      StorePlaneInPixelBuffer(buffer, band.area, band.Bits());
    } else {
      StorePlaneInPixelBuffer(buffer, band.area, band.Samples(buffer.Depth()));
    }
  }
}
