#include "pixels/rows/bit_rows.h"

#include <algorithm>
#include <optional>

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

// Calls choose(place) for each sample; what that answers, if anything, fills the sample's square.
void FillZoomedSquares(BitPlane to, LongPoint size, int factor, auto choose) {
  for (LongPoint at; at.v < size.v; ++at.v) {
    for (at.h = 0; at.h < size.h; ++at.h) {
      const std::optional<bool> bit = choose(at);
      if (bit) FillBitRows(to.From({at.v * factor, at.h * factor}), {factor, factor}, *bit ? 0xFF : 0);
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

void ZoomBitRows(ConstBitPlane from, BitPlane to, LongPoint size, int factor) {
  FillZoomedSquares(to, size, factor, [from](LongPoint at) { return from.IsSet(at); });
}

void ZoomMaskToBits(ConstPlane mask, BitPlane to, LongPoint size, int factor, uint8_t least) {
  FillZoomedSquares(to, size, factor, [mask, least](LongPoint at) { return mask[at] >= least; });
}

void ClearZoomedBits(ConstPlane from, BitPlane to, LongPoint size, int factor, uint8_t least, uint8_t most) {
  FillZoomedSquares(to, size, factor, [=](LongPoint at) {
    return from[at] >= least && from[at] <= most ? std::optional(false) : std::nullopt;
  });
}

}  // namespace rows
