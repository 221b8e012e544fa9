#include "pixels/rows/bit_rows.h"

#include <algorithm>

namespace rows {
namespace {

// `count` pixels, at most eight, in the top bits of the answer. Reads no byte that holds none of them.
uint8_t ReadBits(ConstBitPlane from, int count) {
  const int next = from.bitOffset + count > 8 ? from.data[1] : 0;
  return static_cast<uint8_t>((from.data[0] << 8 | next) >> (8 - from.bitOffset));
}

// Calls `change(old byte, first pixel, pixel count, bit offset)` for every byte of the block, and keeps
// of its answer the bits that belong to the block.
template <typename Change>
void ChangeBytes(BitPlane pixels, LongPoint size, Change change) {
  for (int row = 0; row < size.v; ++row) {
    for (int column = 0; column < size.h;) {
      const BitPlane at = pixels.From({row, column});
      const int count = std::min(8 - at.bitOffset, size.h - column);
      const int mask = (0xFF00 >> count & 0xFF) >> at.bitOffset;
      const int changed = change(*at.data, LongPoint{row, column}, count, at.bitOffset);
      *at.data = static_cast<uint8_t>((*at.data & ~mask) | (changed & mask));
      column += count;
    }
  }
}

}  // namespace

void CopyBitRows(ConstBitPlane from, BitPlane to, LongPoint size) {
  ChangeBytes(to, size, [from](uint8_t, LongPoint first, int count, int offset) {
    return ReadBits(from.From(first), count) >> offset;
  });
}

void FillBitRows(BitPlane to, LongPoint size, uint8_t bits) {
  ChangeBytes(to, size, [bits](uint8_t, LongPoint, int, int) { return bits; });
}

void InvertBitRows(BitPlane pixels, LongPoint size) {
  ChangeBytes(pixels, size, [](uint8_t old, LongPoint, int, int) { return ~old; });
}

void ExpandBitsToBytes(ConstBitPlane from, Plane to, LongPoint size) {
  for (int row = 0; row < size.v; ++row) {
    for (int column = 0; column < size.h; ++column) to[{row, column}] = from.IsSet({row, column}) ? 0 : 255;
  }
}

void ThresholdBytesToBits(ConstPlane from, BitPlane to, LongPoint size) {
  ChangeBytes(to, size, [from](uint8_t, LongPoint first, int count, int offset) {
    int bits = 0;
    for (int i = 0; i < count; ++i) bits |= (from[{first.v, first.h + i}] < 128) << (7 - i);
    return bits >> offset;
  });
}

}  // namespace rows
