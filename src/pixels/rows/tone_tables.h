/*
 * Holds byte-indexed tables for tone arithmetic, all fixed at compile time. Two list how far a
 * value can be moved, one gives a gain for each coverage, and three give the shares of red, green
 * and blue in the luminosity. Those three belong together: green is what red and blue leave over,
 * so Luminosity returns a gray unchanged, except 216. Changing the steps of red or blue therefore
 * changes green as well.
 */
#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>

#include "pixels/rows/plane.h"

// The fixed curves of the blend modes. No formula gives exactly these values.
namespace rows {

// How far soft light, burning and dodging can move each value: most in the midtones, not at all at the ends.
inline constexpr MapTable kMidtoneDarkening = {
    0,  1,  2,  3,  4,  5,  6,  7,  8,  9,  10, 11, 11, 12, 13, 14, 15, 16, 17, 18, 18, 19, 20, 21, 22, 23,
    23, 24, 25, 26, 26, 27, 28, 29, 29, 30, 31, 32, 32, 33, 34, 34, 35, 36, 36, 37, 38, 38, 39, 40, 40, 41,
    41, 42, 43, 43, 44, 44, 45, 45, 46, 46, 47, 47, 48, 48, 49, 49, 50, 50, 51, 51, 52, 52, 53, 53, 53, 54,
    54, 55, 55, 55, 56, 56, 56, 57, 57, 57, 58, 58, 58, 58, 59, 59, 59, 60, 60, 60, 60, 61, 61, 61, 61, 61,
    62, 62, 62, 62, 62, 62, 63, 63, 63, 63, 63, 63, 63, 63, 63, 63, 64, 64, 64, 64, 64, 64, 64, 64, 64, 64,
    64, 64, 64, 64, 63, 64, 64, 63, 63, 63, 63, 63, 63, 63, 63, 63, 62, 62, 62, 62, 62, 62, 61, 61, 61, 61,
    61, 60, 60, 60, 59, 59, 59, 59, 58, 58, 58, 58, 57, 57, 57, 56, 56, 56, 55, 55, 55, 54, 54, 54, 53, 52,
    52, 52, 51, 51, 50, 50, 49, 49, 48, 48, 48, 47, 46, 46, 45, 45, 44, 44, 43, 43, 42, 42, 41, 40, 40, 39,
    39, 38, 37, 36, 36, 35, 35, 34, 33, 32, 32, 31, 30, 30, 29, 28, 27, 26, 26, 25, 24, 23, 22, 22, 21, 20,
    20, 18, 17, 17, 16, 15, 14, 13, 13, 12, 11, 10, 9,  8,  7,  6,  5,  4,  3,  2,  1,  0};
// Each entry is at most 255 minus its index, and in the table above at most the index itself. So
// raising or lowering a value by its whole entry stays within 0 to 255.
inline constexpr MapTable kMidtoneLightening = {
    0,  3,  6,  9,  11, 14, 17, 19, 22, 24, 27, 29, 31, 33, 35, 37, 39, 41, 43, 44, 46, 48, 49, 50, 52, 53,
    54, 55, 56, 56, 57, 58, 58, 58, 59, 59, 59, 60, 60, 60, 61, 61, 61, 61, 62, 62, 62, 62, 62, 62, 62, 63,
    63, 63, 63, 63, 63, 63, 63, 63, 63, 63, 63, 63, 63, 63, 63, 63, 63, 63, 63, 63, 63, 63, 63, 63, 63, 63,
    63, 63, 62, 62, 62, 62, 62, 62, 62, 62, 61, 61, 61, 61, 61, 61, 60, 60, 60, 60, 60, 60, 59, 59, 59, 59,
    58, 58, 58, 58, 58, 57, 57, 57, 57, 56, 56, 56, 56, 55, 55, 55, 55, 54, 54, 54, 53, 53, 53, 53, 52, 52,
    52, 52, 51, 51, 51, 50, 50, 50, 49, 49, 49, 48, 48, 48, 47, 47, 47, 46, 46, 46, 45, 45, 45, 44, 44, 44,
    43, 43, 42, 42, 42, 41, 41, 41, 40, 40, 40, 39, 39, 38, 38, 38, 37, 37, 36, 36, 36, 35, 35, 34, 34, 34,
    33, 33, 32, 32, 32, 31, 31, 30, 30, 29, 29, 29, 28, 28, 28, 27, 27, 26, 26, 25, 25, 24, 24, 24, 23, 23,
    22, 22, 21, 21, 21, 20, 20, 19, 18, 18, 18, 17, 17, 16, 16, 15, 15, 15, 14, 14, 13, 13, 12, 12, 11, 11,
    10, 10, 9,  9,  8,  8,  7,  7,  6,  6,  5,  5,  4,  4,  3,  3,  2,  2,  1,  1,  0,  0};

// For each coverage a gain from 1 to 2, in 32768ths.
inline constexpr std::array<uint16_t, 256> kDodgeGain = [] {
  std::array<uint16_t, 256> gains{};
  // This is 32768 * 510 / (510 - i), rounded to the nearest. Coverage 0 gives 32768, a gain of 1,
  // and 170 gives 16711680 / 340 = 49152, a gain of 1.5.
  for (int i = 0; i < 254; ++i) gains[i] = static_cast<uint16_t>((32768 * 510 + (510 - i) / 2) / (510 - i));
  // One less than the 65280 that the formula gives.
  gains[254] = 65279;
  // The formula would give 65536, which 16 bits cannot hold.
  gains[255] = 65535;
  return gains;
}();

// Entry i counts the steps at or below i: with steps 2, 6 and 9, entry 8 is 2 and entry 9 is 3.
// The order of the steps does not matter.
consteval MapTable StaircaseRisingAt(std::initializer_list<int> steps) {
  MapTable table{};
  for (const int step : steps) {
    for (int i = step; i < 256; ++i) ++table[i];
  }
  return table;
}

// The shares of the three colours in the luminosity: about 30, 59 and 11 per cent.
inline constexpr MapTable kRedLuminosity = StaircaseRisingAt(
    {2,   6,   9,   12,  16,  19,  22,  26,  29,  33,  36,  39,  43,  46,  48,  53,  55,  58,  62,  65,
     70,  72,  75,  79,  82,  85,  89,  92,  95,  99,  102, 106, 109, 112, 116, 119, 122, 126, 129, 133,
     136, 139, 143, 146, 148, 153, 155, 158, 162, 165, 170, 172, 175, 179, 182, 185, 189, 192, 195, 199,
     202, 206, 209, 212, 216, 219, 222, 226, 229, 233, 236, 239, 243, 246, 248, 253, 255});
inline constexpr MapTable kBlueLuminosity =
    StaircaseRisingAt({4,   14,  24,  31,  41,  51,  60,  68,  77,  87,  97,  104, 114, 124,
                       131, 141, 151, 160, 168, 177, 187, 197, 204, 214, 224, 231, 241, 251});
inline constexpr MapTable kGreenLuminosity = [] {
  MapTable table{};
  // At 255, red has risen 77 times and blue 28 times, which leaves 150.
  for (int i = 0; i < 256; ++i) table[i] = static_cast<uint8_t>(i - kRedLuminosity[i] - kBlueLuminosity[i]);
  table[216] = 128;  // so the gray 216 alone comes out one too light
  return table;
}();

// The sum fits a byte: none of the tables falls as its index grows, and their last entries add up
// to 77 + 150 + 28 = 255.
constexpr uint8_t Luminosity(uint8_t red, uint8_t green, uint8_t blue) {
  return static_cast<uint8_t>(kRedLuminosity[red] + kGreenLuminosity[green] + kBlueLuminosity[blue]);
}

}  // namespace rows
