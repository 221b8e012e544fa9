#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

#include "codes/foundation/resources.h"
#include "core/four_char_code.h"
#include "core/geometry.h"

// Reads the fields of a record one after the other. Reading past its end fails with
// kErrResourceDamaged. A copy reads on by itself, which is the way to look ahead.
class ResourceReader {
public:
  explicit ResourceReader(std::span<const uint8_t> content) : rest_(content) {}

  size_t Remaining() const { return rest_.size(); }
  bool AtEnd() const { return rest_.empty(); }

  uint8_t ReadByte();
  uint16_t ReadUint16();
  uint32_t ReadUint32();
  int16_t ReadInt16() { return static_cast<int16_t>(ReadUint16()); }
  int32_t ReadInt32() { return static_cast<int32_t>(ReadUint32()); }
  FourCharCode ReadCode() { return ReadUint32(); }
  // Bit 0 of 16.
  bool ReadFlag() { return (ReadUint16() & 1) != 0; }

  // 16 bits each: v, h and top, left, bottom, right.
  LongPoint ReadPoint();
  LongRect ReadRect();

  std::string ReadCountedText();
  std::string ReadTerminatedText();

  std::span<const uint8_t> ReadBytes(size_t count);
  void Skip(size_t count) { ReadBytes(count); }

private:
  std::span<const uint8_t> rest_;
};
