#pragma once

#include <cstdint>
#include <optional>

#include "core/fixed_point.h"
#include "document/image/image_properties.h"
#include "pixels/rows/plane.h"

class TByteReader;
class TByteWriter;

namespace pict {

inline constexpr int kPointsInInch = 72;
inline constexpr int kLongestRow = 16383;  // in bytes, that is written
inline constexpr int16_t kExtendedHeader = -2;
inline constexpr uint16_t kSizeOfRectRegion = 10;

// One byte each in a picture of version 1; after that two, on an even place.
enum class Opcode : uint16_t {
  kNothing = 0x00,
  kClip = 0x01,
  kPenPattern = 0x09,
  kVersion = 0x11,
  kForeground = 0x1A,
  kBackground = 0x1B,
  kHighlight = 0x1D,
  kDefaultHighlight = 0x1E,
  kOperationColor = 0x1F,
  kBitsRect = 0x90,
  kBitsRegion = 0x91,
  kPackedRect = 0x98,
  kPackedRegion = 0x99,
  kDirectRect = 0x9A,
  kDirectRegion = 0x9B,
  kShortComment = 0xA0,
  kLongComment = 0xA1,
  kEnd = 0xFF,
  kHeader = 0x0C00,
};

enum class TransferMode : uint16_t { kCopy = 0, kOr = 1, kDitherCopy = 64 };
enum class PackType : uint16_t { kBytes, kNone, kWithoutPadding, kWords, kPlanes };

constexpr int RowBytesFor(int columns, int pixelSize) {
  return (columns * pixelSize + 31) / 32 * 4;
}

// Fails with kErrPictContent.
void Require(bool isReadable);

// What describes the rows of one pixel opcode.
struct PixelMap {
  // Checked: the rows are long enough for the bounds.
  static PixelMap Read(TByteReader& reader, Opcode opcode);
  void Write(TByteWriter& writer) const;
  Opcode OpcodeToWrite() const {
    return IsDirect() ? Opcode::kDirectRect : IsPacked() ? Opcode::kPackedRect : Opcode::kBitsRect;
  }

  bool IsDirect() const { return pixelSize > 8; }
  // A packed row stands behind its length.
  bool IsPacked() const { return packType != PackType::kNone && packType != PackType::kWithoutPadding; }
  bool HasLongCounts() const { return rowBytes > 250; }
  int UnpackedRowBytes() const;
  // Where a channel lies in unpacked rows of 32-bit pixels.
  Plane SamplesOf(int slot, Plane rows) const;

  int rowBytes = 0;
  LongRect bounds;
  PackType packType = PackType::kBytes;
  Fixed horizontalResolution = 0;  // a plain bitmap has none
  Fixed verticalResolution = 0;
  int pixelSize = 1;
  int components = 1;
  std::optional<uint32_t> seed;  // there is a table; two with the same seed are the same
  int colorCount = 0;
  IndexedColorTable table;
};

// Shorter rows are written as they are. Those of indexed pixels tell that by their opcode.
inline constexpr int kShortestPackedRow = 8;

}  // namespace pict
