#pragma once

#include <array>
#include <bit>
#include <cstdint>
#include <vector>

#include "jpeg/common/block.h"
#include "jpeg/common/huffman.h"
#include "jpeg/decoding/bit_reader.h"

namespace jpeg {

// A symbol together with the value whose bits follow its code.
struct Event {
  // Bits that are no code, or that of an impossible symbol, read as a value behind this many zeros, more than
  // a block has room for.
  static constexpr int kImpossibleRun = 255;

  int run;
  int value;  // 0 only for a symbol of size 0

  bool EndsBlock() const { return value == 0 && run != kLongestRun; }
};

class HuffmanDecoder {
public:
  HuffmanDecoder(const HuffmanSpec& spec, bool (*isPossible)(int symbol));

  // The cursor must hold kLookUpBits; it holds at least 29 afterwards.
  Event Read(BitCursor& cursor) const {
    // Looking up before refilling keeps the refill out of the chain from one symbol to the next.
    Entry entry = shortCodes_[cursor.bits >> (64 - kLookUpBits)];
    cursor.Refill();
    if (entry.length == 0) [[unlikely]] {
      entry = FindLongCode(cursor.Peek(kMaxCodeLength));
    }
    const int bits = static_cast<int>(std::rotl(cursor.bits, entry.length) & entry.valueMask);
    cursor.Drop(entry.length);
    // A value that begins with a zero is negative.
    const int isNegative = (2 * bits - entry.valueMask) >> 31;
    return {entry.run, bits - (entry.valueMask & isNegative)};
  }

  // Passes the AC values of a sequential block. False when they are more than it has room for.
  bool SkipAcValues(BitCursor& cursor) {
    if (groups_.empty()) [[unlikely]] {
      MakeGroups();
    }
    for (int k = 1; k < kBlockSize;) {
      const Group group = groups_[cursor.bits >> (64 - kLookUpBits)];
      if (k + group.coefficients < kBlockSize && group.length > 0) [[likely]] {
        cursor.Refill();
        cursor.Drop(group.length);
        if (group.endsBlock) return true;
        k += group.coefficients;
      } else {
        const Event event = Read(cursor);
        if (event.EndsBlock()) return true;
        k += event.run + 1;
        if (k > kBlockSize) return false;
      }
    }
    return true;
  }

private:
  static constexpr int kLookUpBits = 11;

  struct alignas(4) Entry {
    uint8_t length = 0;  // of code and value
    uint8_t run = 0;
    uint16_t valueMask = 0;
  };
  static constexpr Entry kImpossible = {kMaxCodeLength, Event::kImpossibleRun, 1};

  // As many symbols as kLookUpBits hold the codes of.
  struct Group {
    uint8_t length = 0;
    uint8_t coefficients : 7 = 0;
    uint8_t endsBlock : 1 = 0;
  };
  struct LongCode {
    uint32_t end;  // the first 16 bits that lie behind this code
    Entry entry;
  };

  Entry FindLongCode(uint32_t bits) const;
  [[gnu::noinline]] void MakeGroups();
  Group GroupOf(uint32_t bits) const;

  std::array<Entry, 1 << kLookUpBits> shortCodes_;
  std::vector<LongCode> longCodes_;
  std::vector<Group> groups_;  // not before they are needed, for making them takes as long as a small image
};

}  // namespace jpeg
