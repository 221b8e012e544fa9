#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <vector>

#include "pixels/rows/plane.h"
#include "pixels/testing/test_pixels.h"

// Row routines have a loop for each of these.
enum class Layout { kPacked, kPaddedRows, kEveryThirdByte };
inline constexpr Layout kLayouts[] = {Layout::kPacked, Layout::kPaddedRows, Layout::kEveryThirdByte};

// A block of samples in memory of its own.
class TestBlock {
public:
  TestBlock(LongPoint size, const PixelRule& rule, Layout layout = Layout::kPacked);
  // One row.
  TestBlock(const std::vector<uint8_t>& samples);

  LongPoint Size() const { return size_; }
  Plane Samples() { return {bytes_.data(), rowStep_, columnStep_}; }
  ConstPlane Samples() const { return {bytes_.data(), rowStep_, columnStep_}; }
  // Also looks whether the bytes between the samples are untouched.
  testing::AssertionResult Shows(const PixelRule& rule) const;
  std::vector<uint8_t> FirstRow() const;

private:
  LongPoint size_;
  Layout layout_;
  int columnStep_;
  int rowStep_;
  std::vector<uint8_t> bytes_;
};

// The products and quotients of samples, worked out the slow way.
constexpr int PlainProduct(int a, int b) {
  return (a * b + 127) / 255;
}

constexpr int PlainQuotient(int a, int b) {
  return a == 0 ? 0 : b <= a ? 255 : (510 * a + b) / (2 * b);
}

constexpr int PlainApproach(int from, int target, int share) {
  return target >= from ? from + PlainProduct(share, target - from)
                        : from - PlainProduct(share, from - target);
}

// For formulas that should fit on a line.
inline constexpr auto P = PlainProduct;

// Over so many samples the next two meet in every pair of values.
inline constexpr LongPoint kAllPairs{256, 256};

inline uint8_t RowNumber(LongPoint at) {
  return static_cast<uint8_t>(at.v);
}

inline uint8_t ColumnNumber(LongPoint at) {
  return static_cast<uint8_t>(at.h);
}

inline PixelRule Everywhere(uint8_t value) {
  return [value](LongPoint) { return value; };
}
