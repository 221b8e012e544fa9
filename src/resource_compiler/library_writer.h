#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "core/four_char_code.h"

namespace resource_compiler {

// The counterpart of ResourceReader.
class RecordWriter {
public:
  void Write16(int64_t value) { WriteNumber(value, 2); }
  void Write32(int64_t value) { WriteNumber(value, 4); }
  void WriteByte(int value) { WriteNumber(value, 1); }
  void WriteZeros(size_t count) { bytes_.resize(bytes_.size() + count); }
  void WriteBytes(std::span<const uint8_t> bytes) { bytes_.insert(bytes_.end(), bytes.begin(), bytes.end()); }
  void WriteText(std::string_view text) { bytes_.insert(bytes_.end(), text.begin(), text.end()); }
  void WriteCountedText(std::string_view text);
  void WriteTerminatedText(std::string_view text);
  // 0xRRGGBB becomes three components of 16 bits.
  void WriteColor(uint32_t color);

  const std::vector<uint8_t>& Bytes() const { return bytes_; }

private:
  void WriteNumber(int64_t value, int size);

  std::vector<uint8_t> bytes_;
};

// The counterpart of ResourceLibrary. The same resources give the same bytes, in whatever order they come.
class LibraryWriter {
public:
  void Add(FourCharCode type, int32_t id, const RecordWriter& content, std::string_view name = {});
  std::vector<uint8_t> Bytes() const;

private:
  std::map<std::pair<FourCharCode, int32_t>, RecordWriter> resources_;
};

}  // namespace resource_compiler
