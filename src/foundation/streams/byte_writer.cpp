/*
 * Writes numbers, text, points and rectangles as bytes to the one stream that the writer owns.
 * WriteNumber lays out a number in the current byte order, with the same shifts that TByteReader
 * uses to read it. Points and rectangles are broken down into single numbers, so their layout
 * rests on the order of the calls here.
 */
#include "foundation/streams/byte_writer.h"

#include <algorithm>
#include <array>
#include <utility>

#include "foundation/streams/file_stream.h"
#include "foundation/text/text.h"

TByteWriter::TByteWriter(std::vector<uint8_t>& bytes, ByteOrder order)
    : stream_(std::make_unique<THandleStream>(bytes)), order_(order) {}

TByteWriter::TByteWriter(TDiskFile& file) : stream_(std::make_unique<TBufferedFileStream>(file)) {}

TByteWriter::TByteWriter(std::unique_ptr<TDataStream> stream) : stream_(std::move(stream)) {}

ByteOrder TByteWriter::SetByteOrder(ByteOrder order) {
  return std::exchange(order_, order);
}

void TByteWriter::WriteText(std::string_view text) {
  WriteBytes({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

void TByteWriter::WriteZeros(int64_t count) {
  static constexpr std::array<uint8_t, 512> kZeros{};
  // For 600, this writes 512 and then 88 zeros and leaves count at -424, which is why it must be
  // signed. A negative count writes nothing.
  for (; count > 0; count -= std::ssize(kZeros)) {
    WriteBytes(std::span(kZeros).first(std::min<size_t>(count, kZeros.size())));
  }
}

void TByteWriter::PadToMultipleOf(int multiple) {
  // At position 10, a multiple of 4 needs 2 zeros. At position 8 the inner result is 4, and the
  // outer remainder makes it 0. The multiple must not be 0.
  WriteZeros((multiple - GetPosition() % multiple) % multiple);
}

void TByteWriter::WriteShortArray(std::span<const int16_t> values) {
  for (const int16_t value : values) WriteShort(value);
}

void TByteWriter::WriteLongArray(std::span<const int32_t> values) {
  for (const int32_t value : values) WriteLong(value);
}

void TByteWriter::WriteCountedString(std::string_view text, size_t width) {
  constexpr size_t kLongest = 255;
  std::vector<uint8_t> field = ToWindows1252(text);
  // Cut after the conversion, so the limits apply to the bytes stored and not to those of the
  // UTF-8 text. The length has to fit into one byte.
  field.resize(std::min({field.size(), kLongest, width == 0 ? kLongest : width}));
  WriteByte(static_cast<uint8_t>(field.size()));
  // The true length is already written, so the padding is not counted: "Tom" with a width of 31
  // becomes 3, three letters and 28 zeros.
  if (width != 0) field.resize(width);
  WriteBytes(field);
}

void TByteWriter::WriteShortPoint(ShortPoint point) {
  // Vertical comes before horizontal, so a rectangle is stored as top, left, bottom, right.
  WriteShort(point.v);
  WriteShort(point.h);
}

void TByteWriter::WriteShortRect(const ShortRect& rect) {
  WriteShortPoint(rect.TopLeft());
  WriteShortPoint(rect.BottomRight());
}

void TByteWriter::WriteLongPoint(LongPoint point) {
  WriteLong(point.v);
  WriteLong(point.h);
}

void TByteWriter::WriteLongRect(const LongRect& rect) {
  WriteLongPoint(rect.TopLeft());
  WriteLongPoint(rect.BottomRight());
}

void TByteWriter::WriteNumber(uint32_t value, size_t size) {
  std::array<uint8_t, 4> bytes;
  // In two bytes, 0x1234 is written as 12 34 in big-endian order and as 34 12 in little-endian
  // order.
  for (size_t i = 0; i < size; ++i) bytes[i] = static_cast<uint8_t>(value >> ShiftOfByte(i, size, order_));
  WriteBytes(std::span(bytes).first(size));
}
