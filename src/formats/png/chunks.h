#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "core/four_char_code.h"

class TByteReader;
class TByteWriter;

namespace png {

inline constexpr std::array<uint8_t, 8> kSignature = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
inline constexpr std::string_view kDescriptionKeyword = "Description";
inline constexpr std::string_view kIPTCKeyword = "Raw profile type iptc";
// From before Exif had a chunk of its own.
inline constexpr std::string_view kOldExifKeywords[] = {"Raw profile type exif", "Raw profile type APP1"};
inline constexpr uint8_t kPerMeter = 1;

enum class ColorType : uint8_t { kGrey = 0, kRGB = 2, kPalette = 3, kGreyAndAlpha = 4, kRGBAndAlpha = 6 };

// Walks the chunks behind the signature.
class ChunkReader {
public:
  explicit ChunkReader(TByteReader& reader);

  // Passes over what is left of the present chunk.
  FourCharCode Next();
  FourCharCode Type() const { return type_; }
  // A reader must understand such a chunk. Only these fail for a wrong checksum.
  bool IsCritical() const;
  int64_t Remaining() const { return remaining_; }
  std::vector<uint8_t> Read(int64_t most);

private:
  TByteReader& reader_;
  int64_t next_;
  FourCharCode type_ = 0;
  int64_t remaining_ = 0;
  uint32_t checksum_ = 0;
};

void WriteChunk(TByteWriter& writer, FourCharCode type, std::span<const uint8_t> data);

}  // namespace png
