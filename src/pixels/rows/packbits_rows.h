#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "pixels/rows/plane.h"

// PackBits. A packet starts with a signed byte n: n + 1 bytes follow, or for a negative n one byte that
// stands 1 - n times; -128 is no packet. No packet spans two rows. `size` is {rows, bytes in a row}, and the
// bytes of a row lie side by side.
namespace rows {

inline constexpr int kLongestPacket = 128;

// What one row can come to.
constexpr int64_t FewestPackedBytes(int64_t rowBytes) {
  return 2 * ((rowBytes + kLongestPacket - 1) / kLongestPacket);
}
constexpr int64_t MostPackedBytes(int64_t rowBytes) {
  return rowBytes + rowBytes / (kLongestPacket - 2) + 2;
}

// Both give each row its size and answer the sum. With a row step of 0 they look at one row only.
int64_t MeasurePackedRows(ConstPlane from, LongPoint size, std::span<uint16_t> rowSizes);
int64_t PackRows(ConstPlane from, LongPoint size, uint8_t* to, std::span<uint16_t> rowSizes);

// Fills all of `to` and answers how many bytes that took; nothing if a packet leaves either span.
std::optional<size_t> UnpackBytes(std::span<const uint8_t> packed, std::span<uint8_t> to);
// False if a row does not use exactly its bytes. What such a row lacks is 0; the other rows are whole.
bool UnpackRows(std::span<const uint8_t> packed, std::span<const uint16_t> rowSizes, Plane to,
                LongPoint size);

// The same packets, counting items of two bytes. `to` needs room for MostPackedBytes.
size_t PackWords(std::span<const uint8_t> words, uint8_t* to);
// A packet that is longer than what is left of `to` is cut.
std::optional<size_t> UnpackWords(std::span<const uint8_t> packed, std::span<uint8_t> to);

}  // namespace rows
