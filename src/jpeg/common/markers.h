#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <string_view>

namespace jpeg {

// Every marker is this byte and a code. In coded data a zero follows where the byte is meant as data.
inline constexpr uint8_t kMarkerPrefix = 0xFF;

inline constexpr uint8_t kBaselineFrame = 0xC0;
inline constexpr uint8_t kExtendedFrame = 0xC1;
inline constexpr uint8_t kProgressiveFrame = 0xC2;
inline constexpr uint8_t kLosslessFrame = 0xC3;
inline constexpr uint8_t kHuffmanTables = 0xC4;
inline constexpr uint8_t kFirstDifferentialFrame = 0xC5;
inline constexpr uint8_t kLastDifferentialFrame = 0xC7;
inline constexpr uint8_t kFirstArithmeticMarker = 0xC9;
inline constexpr uint8_t kLastArithmeticMarker = 0xCF;
inline constexpr uint8_t kFirstRestart = 0xD0;
inline constexpr uint8_t kLastRestart = 0xD7;
inline constexpr uint8_t kStartOfImage = 0xD8;
inline constexpr uint8_t kEndOfImage = 0xD9;
inline constexpr uint8_t kStartOfScan = 0xDA;
inline constexpr uint8_t kQuantisationTables = 0xDB;
inline constexpr uint8_t kLineCount = 0xDC;
inline constexpr uint8_t kRestartInterval = 0xDD;

inline constexpr int kRestartMarkers = kLastRestart - kFirstRestart + 1;

inline constexpr std::string_view kJfifSignature{"JFIF\0", 5};
inline constexpr uint8_t kDotsPerInch = 1;
inline constexpr uint8_t kDotsPerCentimetre = 2;

// Opens the APP14 segment that names the colour transform.
inline constexpr std::string_view kTransformSignature = "Orvek";
inline constexpr uint8_t kScanDirectoryProperty = 3;

inline bool StartsWith(std::span<const uint8_t> data, std::string_view signature) {
  return data.size() >= signature.size() && std::equal(signature.begin(), signature.end(), data.begin());
}

}  // namespace jpeg
