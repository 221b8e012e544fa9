/*
 * Picks neighbours by code and makes the random values for noise and scattering. A code counts the
 * 3 by 3 square row by row, from 0 at the upper left to 8 at the lower right. One routine writes
 * codes, and others replace codes in place with the samples they name, so the plane of codes turns
 * into the picture.
 */
#include "pixels/neighbourhood/rows/direction_rows.h"

#include <algorithm>
#include <cstdlib>

#include "pixels/neighbourhood/rows/neighbour_loop.h"
#include "pixels/rows/arithmetic.h"
#include "pixels/rows/byte_rows.h"

namespace rows {
namespace {

constexpr int kMiddleCode = 4;
constexpr int kLastCode = 8;

int PixelOfCode(Neighbours n, int code) {
  return n.At(code / 3 - 1, code % 3 - 1);
}

void ReplaceCodes(ConstPlane from, Plane codes, LongPoint size, auto choose) {
  ComputeFromNeighbours(from, codes, size, [choose](Neighbours n, uint8_t code) {
    // A larger value names no neighbour and passes through unchanged.
    return code > kLastCode ? code : choose(PixelOfCode(n, code), n.At(0, 0));
  });
}

}  // namespace

void DarkestNeighbourCode(ConstPlane from, Plane codes, LongPoint size) {
  ComputeFromNeighbours(from, codes, size, [](Neighbours n, uint8_t) {
    int darkest = kMiddleCode;
    // Only a strictly darker pixel replaces the choice, so among equals the middle wins, then the
    // sides in this order, then the corners.
    for (const int code : {5, 3, 1, 7, 6, 2, 8, 0}) {
      if (PixelOfCode(n, code) < PixelOfCode(n, darkest)) darkest = code;
    }
    return darkest;
  });
}

void CopyFromCode(ConstPlane from, Plane codes, LongPoint size) {
  ReplaceCodes(from, codes, size, [](int named, int) { return named; });
}

void DarkenFromCode(ConstPlane from, Plane codes, LongPoint size) {
  ReplaceCodes(from, codes, size, [](int named, int middle) { return std::min(named, middle); });
}

void LightenFromCode(ConstPlane from, Plane codes, LongPoint size) {
  ReplaceCodes(from, codes, size, [](int named, int middle) { return std::max(named, middle); });
}

void CopyRowsAtOffsets(std::span<const uint8_t> from, std::span<const int32_t> rowStarts, Plane to,
                       LongPoint size) {
  for (int row = 0; row < size.v; ++row) CopyRows({&from[rowStarts[row]]}, to.From({row, 0}), {1, size.h});
}

void AddNoiseRows(ConstPlane from, Plane to, LongPoint size, std::span<const int16_t> noise,
                  std::span<const int32_t> rowStarts) {
  // Rows may start anywhere in the noise and share parts of it, as long as size.h entries follow
  // each start.
  for (int row = 0; row < size.v; ++row) {
    for (int i = 0; i < size.h; ++i) to[{row, i}] = ClampToByte(from[{row, i}] + noise[rowStarts[row] + i]);
  }
}

void RandomDirectionCodes(std::span<uint8_t> codes, const RandomSource& random) {
  for (uint8_t& code : codes) {
    code = random() % 8;
    // Maps the eight draws onto the eight neighbours, leaving out the pixel itself.
    if (code == kMiddleCode) code = kLastCode;
  }
}

void RandomWalkValues(std::span<int32_t> values, uint16_t mask, int leastStep, const RandomSource& random) {
  for (size_t i = 0; i < values.size(); ++i) {
    // Draws again until the step is large enough. Every value must have another in reach: with a
    // mask of 63, a step of 20 always finds one, while 40 finds none from 32.
    do {
      values[i] = random() & mask;
    } while (i > 0 && std::abs(values[i] - values[i - 1]) < leastStep);
  }
}

void UniformNoise(std::span<int16_t> values, int amount, const RandomSource& random) {
  // An amount of 3 draws 0 to 6 and shifts that to -3 to 3.
  for (int16_t& value : values) value = static_cast<int16_t>(random() % (2 * amount + 1) - amount);
}

void GaussianNoise(std::span<int16_t> values, int amount, const RandomSource& random) {
  constexpr int64_t kRootOfTwo = 92680;
  for (int16_t& value : values) {
    int sum = 0;
    // Each draw spreads evenly over -2048 to 2047, with a deviation of about 1182. Six of them
    // together have about 2896, which the root of two, held in 16 fractional bits, brings to 4096.
    // The shift by 12 then leaves a deviation of `amount`.
    for (int i = 0; i < 6; ++i) sum += static_cast<int16_t>(random()) >> 4;
    value = static_cast<int16_t>((amount * ((sum * kRootOfTwo + 0x8000) >> 16) + 2048) >> 12);
  }
}

}  // namespace rows
