/*
 * Turns the bytes of a stream into numbers, strings, points and rectangles. Whatever the
 * constructor is given, the reader owns one stream and takes everything from its current position.
 * Numbers are put together by ReadNumber in the current byte order, and points and rectangles are
 * made of such numbers, so a change of order affects all later reads.
 */
#include "foundation/streams/byte_reader.h"

#include <algorithm>
#include <array>
#include <utility>

#include "core/failure.h"
#include "foundation/streams/file_stream.h"
#include "foundation/text/text.h"

namespace {

// The value of each character that is a hexadecimal digit, and -1 for the others.
constexpr auto kHexDigitValues = [] {
  std::array<int8_t, 256> values{};
  values.fill(-1);
  for (int8_t digit = 0; digit < 16; ++digit) {
    values[uint8_t("0123456789ABCDEF"[digit])] = values[uint8_t("0123456789abcdef"[digit])] = digit;
  }
  return values;
}();

}  // namespace

TByteReader::TByteReader(std::span<const uint8_t> bytes, ByteOrder order)
    : stream_(std::make_unique<TMemoryStream>(bytes)), order_(order) {}

TByteReader::TByteReader(TDiskFile& file) : stream_(std::make_unique<TBufferedFileStream>(file)) {}

TByteReader::TByteReader(std::unique_ptr<TDataStream> stream) : stream_(std::move(stream)) {}

ByteOrder TByteReader::SetByteOrder(ByteOrder order) {
  return std::exchange(order_, order);
}

void TByteReader::Seek(int64_t position) {
  // The length itself is a valid position: the end, where nothing remains to be read.
  if (position < 0 || position > GetLength()) RaiseFailure(kErrEndOfFile);
  stream_->SetPosition(position);
}

void TByteReader::Skip(int64_t count) {
  // Comparing with the rest before adding keeps a huge count from overflowing the sum. A negative
  // count moves back, and Seek refuses to go below 0.
  if (count > Remaining()) RaiseFailure(kErrEndOfFile);
  Seek(GetPosition() + count);
}

std::vector<uint8_t> TByteReader::ReadBytes(int64_t count) {
  // A negative count would become an enormous size in the vector's constructor.
  if (count < 0 || count > Remaining()) RaiseFailure(kErrEndOfFile);
  std::vector<uint8_t> bytes(count);
  ReadBytes(bytes);
  return bytes;
}

// It takes no more characters at a time than digits are missing, and so never one too many.
void TByteReader::ReadHexBytes(std::span<uint8_t> bytes) {
  std::array<uint8_t, 4096> buffer;
  // Counts the digits stored, not the characters read. For two bytes from "1A 2B", the first round
  // takes "1A 2" and stores three digits; the second asks for one more character.
  for (size_t digits = 0; digits < 2 * bytes.size();) {
    const auto text = std::span(buffer).first(std::min(buffer.size(), 2 * bytes.size() - digits));
    ReadBytes(text);
    for (const uint8_t character : text) {
      const int value = kHexDigitValues[character];
      if (value < 0) continue;
      uint8_t& byte = bytes[digits / 2];
      // The first digit of a pair overwrites the whole byte, the second fills its low half: "1A"
      // gives 0x10, then 0x1A.
      byte = static_cast<uint8_t>(digits++ % 2 == 0 ? value << 4 : byte | value);
    }
  }
}

uint8_t TByteReader::ReadByte() {
  return static_cast<uint8_t>(ReadNumber(1));
}

uint16_t TByteReader::ReadUnsignedShort() {
  return static_cast<uint16_t>(ReadNumber(2));
}

uint32_t TByteReader::ReadUnsignedLong() {
  return ReadNumber(4);
}

int16_t TByteReader::ReadPinnedShort(int16_t minimum, int16_t maximum) {
  return std::max(std::min(ReadShort(), maximum), minimum);
}

int32_t TByteReader::ReadPinnedLong(int32_t minimum, int32_t maximum) {
  return std::max(std::min(ReadLong(), maximum), minimum);
}

std::string TByteReader::ReadCountedString(size_t width) {
  const size_t length = ReadByte();
  std::vector<uint8_t> field = ReadBytes(static_cast<int64_t>(width == 0 ? length : width));
  // With a width of 31, a length byte of 5 keeps 5 of the 31 bytes read, and one of 40 keeps all
  // 31.
  field.resize(std::min(length, field.size()));
  return FromWindows1252(field);
}

ShortPoint TByteReader::ReadShortPoint() {
  // Values in braces are evaluated from left to right, which keeps the reads in stream order. As
  // arguments in parentheses they would have no fixed order.
  return {ReadShort(), ReadShort()};
}

ShortRect TByteReader::ReadShortRect() {
  return {ReadShort(), ReadShort(), ReadShort(), ReadShort()};
}

LongPoint TByteReader::ReadLongPoint() {
  return {ReadLong(), ReadLong()};
}

LongRect TByteReader::ReadLongRect() {
  return {ReadLong(), ReadLong(), ReadLong(), ReadLong()};
}

uint32_t TByteReader::ReadNumber(size_t size) {
  std::array<uint8_t, 4> bytes;
  ReadBytes(std::span(bytes).first(size));
  uint32_t value = 0;
  // The bytes 12 34 (hexadecimal) give 0x1234 in big-endian order and 0x3412 in little-endian
  // order. The size may be at most 4, the length of the buffer.
  for (size_t i = 0; i < size; ++i) value |= uint32_t{bytes[i]} << ShiftOfByte(i, size, order_);
  return value;
}
