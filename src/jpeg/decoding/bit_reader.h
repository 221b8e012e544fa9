#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "jpeg/common/huffman.h"

namespace jpeg {

// Takes everything up to and including the next marker from `data` and answers its code.
uint8_t TakeMarker(std::span<const uint8_t>& data);

// What is left of `data` from the first marker on; empty when there is none.
std::span<const uint8_t> SkipCodedData(std::span<const uint8_t> data);

// A place in coded data, small enough to live in registers. It checks nothing: BitReader sees to it that a
// whole block can be read.
struct BitCursor {
  uint64_t bits = 0;  // the next ones, from the top
  unsigned count = 0;
  const uint8_t* next = nullptr;

  // Makes `count` at least 56.
  void Refill() {
    bits |= LoadBits(next) >> count;
    next += (63 - count) / 8;
    count |= 56;
  }
  uint32_t Peek(unsigned length) const { return static_cast<uint32_t>(bits >> 1 >> (63 - length)); }
  void Drop(unsigned length) {
    bits <<= length;
    count -= length;
  }
  // Up to 32 bits.
  uint32_t Take(unsigned length) {
    Refill();
    const uint32_t value = Peek(length);
    Drop(length);
    return value;
  }
};

// Feeds a cursor through a small window, from which the zeros behind 0xFF bytes are already gone and where
// zeros follow the end of the data. So the decoder looks at its bounds once a block, not once a symbol.
class BitReader {
public:
  explicit BitReader(std::span<const uint8_t> data) : unread_(data) {}
  BitReader(const BitReader&) = delete;
  BitReader& operator=(const BitReader&) = delete;

  // Where a cursor stands, for other readers of the same data to go on from.
  struct Place {
    std::span<const uint8_t> data;
    unsigned usedBits = 0;  // of its first byte

    // No two places in the same data have the same.
    size_t BitsLeft() const { return 8 * data.size() - usedBits; }
  };
  // The cursor is at or behind the last one that this was asked for.
  Place PlaceOf(const BitCursor& cursor);
  BitCursor GoTo(const Place& place);

  BitCursor Start();
  // Drops what is left before the next marker, and starts behind it.
  BitCursor Restart();

  // After each block. Fails when the block took more bits than there were.
  void Advance(BitCursor& cursor) {
    if (cursor.next > limit_) [[unlikely]] {
      cursor.next = Slide(cursor.next, cursor.count);
    }
  }

  std::span<const uint8_t> Unread() const { return unread_; }

private:
  static constexpr size_t kWindowSize = 4096;
  static constexpr size_t kBlockReserve = 320;  // 64 of the longest symbols, and a cursor's look ahead

  const uint8_t* Slide(const uint8_t* next, unsigned bitsInHand);
  void Fill(size_t kept);
  void MoveMark(const uint8_t* inWindow);

  std::span<const uint8_t> unread_;
  // The same byte, in the window and in the data.
  const uint8_t* mark_ = nullptr;
  std::span<const uint8_t> fromMark_;
  std::array<uint8_t, kWindowSize + kBlockReserve> window_;
  const uint8_t* end_ = nullptr;
  const uint8_t* limit_ = nullptr;
  bool exhausted_ = false;  // the window holds all up to a marker or the end of the file
};

}  // namespace jpeg
