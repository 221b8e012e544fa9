/*
 * Takes little-endian fields off the front of `rest_`. Each read ends up in ReadBytes, the one
 * place that checks the length and moves on.
 */
#include "foundation/resources/resource_reader.h"

#include <algorithm>

#include "codes/foundation/resources.h"
#include "core/failure.h"
#include "foundation/resources/records.h"

uint8_t ResourceReader::ReadByte() {
  return ReadBytes(1)[0];
}

uint16_t ResourceReader::ReadUint16() {
  const auto bytes = ReadBytes(2);
  return static_cast<uint16_t>(bytes[0] | bytes[1] << 8);
}

uint32_t ResourceReader::ReadUint32() {
  // Read in a statement of its own, because the operands of | have no fixed order of evaluation.
  const uint32_t low = ReadUint16();
  return low | uint32_t{ReadUint16()} << 16;
}

LongPoint ResourceReader::ReadPoint() {
  return {ReadInt16(), ReadInt16()};
}

LongRect ResourceReader::ReadRect() {
  return {ReadInt16(), ReadInt16(), ReadInt16(), ReadInt16()};
}

std::string ResourceReader::ReadCountedText() {
  const uint8_t length = ReadByte();
  const auto text = ReadBytes(length == kLongTextMark ? ReadUint16() : length);
  return {text.begin(), text.end()};
}

std::string ResourceReader::ReadTerminatedText() {
  // Without a zero this takes everything left, and the Skip then fails.
  const auto text = ReadBytes(static_cast<size_t>(std::ranges::find(rest_, 0) - rest_.begin()));
  Skip(1);
  return {text.begin(), text.end()};
}

std::span<const uint8_t> ResourceReader::ReadBytes(size_t count) {
  // Checked before `rest_` changes, so a failing ReadBytes consumes nothing.
  if (count > rest_.size()) RaiseFailure(kErrResourceDamaged);
  const auto bytes = rest_.first(count);
  rest_ = rest_.subspan(count);
  return bytes;
}
