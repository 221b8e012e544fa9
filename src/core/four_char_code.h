#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

// Names file types, resource types, views, sections and blend modes. The first character is the most
// significant byte.
using FourCharCode = uint32_t;

// "ok  "_code. Any other length does not compile.
consteval FourCharCode operator""_code(const char* text, size_t length) {
  if (length != 4) throw "a code has four characters";
  FourCharCode code = 0;
  for (size_t i = 0; i < length; ++i) code = code << 8 | static_cast<uint8_t>(text[i]);
  return code;
}

inline constexpr FourCharCode kBlankCode = "    "_code;

inline std::string FourCharCodeText(FourCharCode code) {
  return {static_cast<char>(code >> 24), static_cast<char>(code >> 16), static_cast<char>(code >> 8),
          static_cast<char>(code)};
}
