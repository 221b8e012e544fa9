#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace jpeg {

enum class ColourKind { kRgb, kCmyk, kGrey };
enum class CodingMode { kBaseline, kExtended, kProgressive };

struct JPEGImageInfo {
  int columns = 0;
  int rows = 0;
  int components = 0;  // 1, 3 or 4
  ColourKind colourKind = ColourKind::kRgb;
  CodingMode codingMode = CodingMode::kBaseline;
};

inline constexpr uint8_t kApp0 = 0xE0;  // JFIF
inline constexpr uint8_t kApp1 = 0xE1;  // Exif, XMP
inline constexpr uint8_t kApp2 = 0xE2;  // colour profile
inline constexpr uint8_t kApp13 = 0xED;
inline constexpr uint8_t kApp14 = 0xEE;
inline constexpr uint8_t kApp15 = 0xEF;
inline constexpr uint8_t kComment = 0xFE;

// An application segment or a comment.
struct Segment {
  static constexpr size_t kMaxSize = 65533;

  uint8_t marker = 0;
  std::vector<uint8_t> data;  // without the marker and the length

  friend bool operator==(const Segment&, const Segment&) = default;
};

using QuantisationTable = std::array<uint16_t, 64>;  // in zigzag order

// What a file says before its pixels.
struct Header {
  JPEGImageInfo info;
  bool subsampled = false;                      // some component has fewer samples than there are pixels
  std::vector<QuantisationTable> quantisation;  // one for each component
  std::vector<Segment> segments;  // in file order, without the codec's own colour-transform mark
};

}  // namespace jpeg
