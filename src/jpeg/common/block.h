#pragma once

#include <array>
#include <cstdint>

namespace jpeg {

inline constexpr int kBlockSide = 8;
inline constexpr int kBlockSize = kBlockSide * kBlockSide;

// Files list a block's coefficients in zigzag order; in memory they lie row by row, in natural order.
inline constexpr std::array<uint8_t, kBlockSize> kNaturalIndex = {
    0,  1,  8,  16, 9,  2,  3,  10, 17, 24, 32, 25, 18, 11, 4,  5,  12, 19, 26, 33, 40, 48,
    41, 34, 27, 20, 13, 6,  7,  14, 21, 28, 35, 42, 49, 56, 57, 50, 43, 36, 29, 22, 15, 23,
    30, 37, 44, 51, 58, 59, 52, 45, 38, 31, 39, 46, 53, 60, 61, 54, 47, 55, 62, 63};

// A set of coefficients: bit k stands for zigzag position k.
using CoefficientSet = uint64_t;

// The positions `first` to `last`, both 0 to 63.
constexpr CoefficientSet BandOf(int first, int last) {
  return (~CoefficientSet{0} << first) & (~CoefficientSet{0} >> (kBlockSize - 1 - last));
}

struct QuantisedBlock {
  int16_t values[kBlockSize];
  CoefficientSet nonZero;
};

}  // namespace jpeg
