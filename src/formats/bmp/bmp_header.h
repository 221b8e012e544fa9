#pragma once

#include <array>
#include <cstdint>

#include "document/image/image_properties.h"

class TByteReader;
class TByteWriter;

namespace bmp {

enum class Packing : uint32_t { kPlain = 0, kRuns8 = 1, kRuns4 = 2, kBitFields = 3, kAlphaBitFields = 6 };

// All that stands before the pixels.
struct Header {
  // Both leave the stream at the pixels. Written is the plain header that every program knows.
  static Header Read(TByteReader& reader);
  void Write(TByteWriter& writer) const;

  int64_t RowBytes() const { return (columns * bits + 31) / 32 * 4; }
  bool HasRuns() const { return packing == Packing::kRuns8 || packing == Packing::kRuns4; }
  bool HasTable() const { return bits <= 8; }

  int64_t columns = 0;
  int64_t rows = 0;
  bool isTopDown = false;
  int bits = 0;
  Packing packing = Packing::kPlain;
  uint32_t pixelsPerMeter = 0;
  std::array<uint32_t, 4> masks = {};  // red, green, blue and alpha, where there is no table
  IndexedColorTable table;
};

// Leaves the reader anywhere.
bool ReadSignature(TByteReader& reader);

}  // namespace bmp
