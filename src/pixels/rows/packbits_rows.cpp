/*
 * Splits rows into literal and run packets, and expands them again. ForEachPacket makes the split
 * for both measuring and packing, so the sizes from MeasurePackedRows are those that PackRows
 * produces. The unpackers compare each packet with the room left in both spans before they copy
 * it. The word versions follow the same scheme in units of two bytes, with a simpler search for
 * runs.
 */
#include "pixels/rows/packbits_rows.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace rows {
namespace {

constexpr int8_t kNoPacket = -128;
constexpr int kShortestRun = 3;

// Eight bytes are looked at in one step, the first in the lowest bits.
using Eight = uint64_t;
constexpr Eight kOnes = 0x0101010101010101;
constexpr Eight kTopBits = 0x8080808080808080;

// The copy allows any alignment. On a big endian machine the swap puts the first byte lowest, as
// the bit counts of the callers need it.
Eight LoadEight(const uint8_t* bytes) {
  Eight eight;
  std::memcpy(&eight, bytes, sizeof eight);
  return std::endian::native == std::endian::little ? eight : __builtin_bswap64(eight);
}

int RunLength(const uint8_t* bytes, int limit) {
  int length = 0;
  for (; length + 8 <= limit; length += 8) {
    // The product repeats the first byte eight times, so equal bytes become 0. For 7 7 7 9 the
    // lowest set bit is bit 25, and 25 / 8 = 3 is the length of the run.
    const Eight differing = LoadEight(bytes + length) ^ bytes[0] * kOnes;
    if (differing != 0) return length + std::countr_zero(differing) / 8;
  }
  while (length < limit && bytes[length] == bytes[0]) ++length;
  return length;
}

// Up to three equal bytes, or to a pair that ends at the limit. 0 if the bytes start with either.
int LiteralLength(const uint8_t* bytes, int limit) {
  int length = 0;
  // The third load reaches two bytes past the eight, hence the + 2.
  for (; length + 8 + 2 <= limit; length += 8) {
    const Eight first = LoadEight(bytes + length);
    // A byte of this is 0 exactly where a byte equals both of its successors.
    const Eight differing = (first ^ LoadEight(bytes + length + 1)) | (first ^ LoadEight(bytes + length + 2));
    // Subtracting borrows only towards higher bytes, so a false mark can appear only above a true
    // one.
    const Eight zeros = (differing - kOnes) & ~differing & kTopBits;  // the lowest mark is always right
    if (zeros != 0) return length + std::countr_zero(zeros) / 8;
  }
  for (; length + 1 < limit; ++length) {
    const bool isPair = bytes[length] == bytes[length + 1];
    // A pair at the limit is left to the next packet, whose own limit reaches further along the
    // row and may show the pair to be the start of a longer run.
    if (isPair && (length + 2 == limit || bytes[length] == bytes[length + 2])) return length;
  }
  return limit;
}

// Calls packet(header, data, size of the data), and answers the size of them all.
template <typename Packet>
uint16_t ForEachPacket(const uint8_t* row, int count, Packet packet) {
  int size = 0;
  for (int done = 0; done < count;) {
    // With at most 128 bytes the header stays within -127 to 127, so it cannot become kNoPacket.
    const int limit = std::min(count - done, kLongestPacket);
    const int literal = LiteralLength(row + done, limit);
    // A literal of 0 means that at least two equal bytes follow, so the loop always moves on.
    const int length = literal > 0 ? literal : RunLength(row + done, limit);
    // 5 5 5 5 1 2 gives header -3 with one byte, then header 1 with two bytes: a size of 5.
    packet(literal > 0 ? length - 1 : 1 - length, row + done, std::max(literal, 1));
    size += 1 + std::max(literal, 1);
    done += length;
  }
  // Row sizes are kept in 16 bits, so a row has to pack into less than 65536 bytes.
  return static_cast<uint16_t>(size);
}

uint8_t* PutPacket(uint8_t* to, int header, const uint8_t* data, size_t size) {
  *to = static_cast<uint8_t>(header);
  // Not memcpy: knowing the bound, the compiler would put a slow string instruction in its place.
  std::memmove(to + 1, data, size);
  return to + 1 + size;
}

}  // namespace

int64_t MeasurePackedRows(ConstPlane from, LongPoint size, std::span<uint16_t> rowSizes) {
  int64_t total = 0;
  for (int row = 0; row < size.v; ++row) {
    const bool repeats = row > 0 && from.rowStep == 0;
    // The empty callback leaves just the counting.
    rowSizes[row] = repeats ? rowSizes[0] : ForEachPacket(from.Row(row), size.h, [](auto...) {});
    total += rowSizes[row];
  }
  return total;
}

int64_t PackRows(ConstPlane from, LongPoint size, uint8_t* to, std::span<uint16_t> rowSizes) {
  uint8_t* next = to;
  const auto put = [&](int header, const uint8_t* data, int count) {
    next = PutPacket(next, header, data, count);
  };
  for (int row = 0; row < size.v; ++row) {
    const bool repeats = row > 0 && from.rowStep == 0;
    // The packets of the first row still stand at the start of the output and are copied from
    // there. rowSizes[0] was set in the first round.
    if (repeats) next = std::copy_n(to, rowSizes[0], next);
    rowSizes[row] = repeats ? rowSizes[0] : ForEachPacket(from.Row(row), size.h, put);
  }
  return next - to;
}

std::optional<size_t> UnpackBytes(std::span<const uint8_t> packed, std::span<uint8_t> to) {
  size_t used = 0;
  for (size_t done = 0; done < to.size();) {
    if (used == packed.size()) return std::nullopt;
    const auto header = static_cast<int8_t>(packed[used++]);
    if (header == kNoPacket) continue;
    const size_t length = header >= 0 ? header + 1 : 1 - header;
    const size_t dataSize = header >= 0 ? length : 1;
    // Compares with what is left instead of adding to the positions, so nothing can overflow. On
    // failure the packets before this one have already been written.
    if (length > to.size() - done || dataSize > packed.size() - used) return std::nullopt;
    if (header >= 0) {
      std::memmove(&to[done], &packed[used], length);
    } else {
      std::memset(&to[done], packed[used], length);
    }
    used += dataSize;
    done += length;
  }
  return used;
}

bool UnpackRows(std::span<const uint8_t> packed, std::span<const uint16_t> rowSizes, Plane to,
                LongPoint size) {
  bool isSound = true;
  for (int row = 0; row < size.v; ++row) {
    // A size beyond the end of the data is cut, and the rows after it get an empty source, which
    // fails and leaves them 0.
    const auto source = packed.first(std::min<size_t>(rowSizes[row], packed.size()));
    const std::span target(to.Row(row), size.h);
    // Moves on by the stated size and not by the bytes used, so a damaged row does not shift the
    // rows after it.
    packed = packed.subspan(source.size());
    if (const auto used = UnpackBytes(source, target)) {
      // Bytes left over after a full row are accepted only if they are all kNoPacket.
      isSound &= std::ranges::all_of(source.subspan(*used), [](int8_t byte) { return byte == kNoPacket; });
      continue;
    }
    isSound = false;
    std::ranges::fill(target, 0);
    // Decodes the good packets a second time over the zeros, up to the one that fails.
    UnpackBytes(source, target);
  }
  return isSound;
}

size_t PackWords(std::span<const uint8_t> words, uint8_t* to) {
  const int count = static_cast<int>(words.size() / 2);
  const auto areEqual = [&](int a, int b) { return std::memcmp(&words[2 * a], &words[2 * b], 2) == 0; };
  const auto startsRun = [&](int at) {
    // The count is tested first, as the comparisons would otherwise read past the end. Unlike in
    // LiteralLength, a pair at the end does not start a run.
    return at + kShortestRun <= count && areEqual(at, at + 1) && areEqual(at, at + 2);
  };
  uint8_t* next = to;
  for (int done = 0; done < count;) {
    const int limit = std::min(count - done, kLongestPacket);
    const bool isRun = startsRun(done);
    int length = 1;
    while (length < limit && (isRun ? areEqual(done, done + length) : !startsRun(done + length))) ++length;
    // Words A A A B C become header -2 with A, then header 1 with B C: 3 + 5 = 8 bytes.
    next = PutPacket(next, isRun ? 1 - length : length - 1, &words[2 * done], isRun ? 2 : 2 * length);
    done += length;
  }
  return next - to;
}

std::optional<size_t> UnpackWords(std::span<const uint8_t> packed, std::span<uint8_t> to) {
  size_t used = 0;
  for (size_t done = 0; done < to.size();) {
    if (used == packed.size()) return std::nullopt;
    const auto header = static_cast<int8_t>(packed[used++]);
    if (header == kNoPacket) continue;
    const size_t length = std::min<size_t>(2 * (header >= 0 ? header + 1 : 1 - header), to.size() - done);
    // A literal that was cut counts only the bytes copied, while a run takes its whole word even
    // if `to` has an odd byte left.
    const size_t dataSize = header >= 0 ? length : 2;
    if (dataSize > packed.size() - used) return std::nullopt;
    for (size_t i = 0; i < length; ++i) to[done + i] = packed[used + (header >= 0 ? i : i % 2)];
    used += dataSize;
    done += length;
  }
  return used;
}

}  // namespace rows
