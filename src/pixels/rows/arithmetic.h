#pragma once

#include <algorithm>
#include <cstdint>

// The arithmetic of 8-bit samples, in which 255 stands for one. Every result is rounded to the nearest value.
// The casts keep it in 16 bits, so that a loop works on twice as many samples at a time.
namespace rows {

// x / 255, for x up to 255 * 255.
constexpr uint8_t DivideBy255(uint16_t x) {
  return static_cast<uint8_t>(uint32_t{static_cast<uint16_t>(x + 128)} * 257 >> 16);
}

constexpr uint8_t Product(uint8_t a, uint8_t b) {
  return DivideBy255(static_cast<uint16_t>(a * b));
}

constexpr uint8_t Inverse(uint8_t a) {
  return static_cast<uint8_t>(~a);
}

// What two coverages cover together.
constexpr uint8_t Union(uint8_t a, uint8_t b) {
  return Inverse(Product(Inverse(a), Inverse(b)));
}

// At most 255, and 0 when `a` is 0 whatever `b` is. Single precision is exact for these sizes.
constexpr uint8_t Quotient(uint8_t a, uint8_t b) {
  const int quotient = static_cast<int>(static_cast<float>(255 * a + b / 2) / static_cast<float>(b + !b));
  return static_cast<uint8_t>(std::min(quotient, 255));
}

// `from` moved toward `target` by a share of the way.
constexpr uint8_t Approach(uint8_t from, uint8_t target, uint8_t share) {
  return DivideBy255(static_cast<uint16_t>(target * share + from * Inverse(share)));
}

constexpr uint8_t ClampToByte(int value) {
  return static_cast<uint8_t>(value < 0 ? 0 : value > 255 ? 255 : value);
}

}  // namespace rows
