#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "document/formats/foreign_resources.h"

// The chunks of a PNG file that are words: a keyword and what it stands before.
namespace png {

struct KeyedText {
  std::string keyword;
  std::vector<uint8_t> text;
  bool isUtf8 = false;  // else Windows-1252
};

// Nothing for a damaged one.
std::optional<KeyedText> Unpack(const PNGText& chunk);

// Fails with kErrDamagedData, also for what would take more memory than any such text does.
std::vector<uint8_t> Inflate(std::span<const uint8_t> packed);
std::vector<uint8_t> Deflate(std::span<const uint8_t> bytes);

// Data of any kind as hexadecimal text, as many programs keep it under "Raw profile type" and its name.
std::vector<uint8_t> FromRawProfile(std::span<const uint8_t> text);
std::string ToRawProfile(std::string_view name, std::span<const uint8_t> data);

}  // namespace png
