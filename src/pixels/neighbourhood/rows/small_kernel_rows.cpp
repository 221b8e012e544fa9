/*
 * Computes each output pixel from the source pixels around it, for blurs, sharpening, edges, local
 * deviation, contours and custom weights. The routines hand ComputeFromNeighbours a small function
 * that answers the new sample, and it walks the block. Source and target must not overlap, as
 * neighbours are still read after earlier pixels are written. The arithmetic is in integers, with
 * divisions done as a multiplication and a shift, except for the square root of the deviation and
 * the table of lengths.
 */
#include "pixels/neighbourhood/rows/small_kernel_rows.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

#include "pixels/neighbourhood/rows/neighbour_loop.h"
#include "pixels/rows/arithmetic.h"

namespace rows {
namespace {

// For a vector of 16384 by i 256ths of that.
const std::array<int32_t, 257>& Hypotenuses() {
  // Built on the first call and then kept. The entries run from 16384 for i = 0 to 23170 for i =
  // 256, where both sides are equal; that last case needs the 257th entry.
  static const auto kLengths = [] {
    std::array<int32_t, 257> lengths;
    for (int i = 0; i <= 256; ++i)
      lengths[i] = static_cast<int32_t>(std::lround(16384 * std::hypot(1.0, i / 256.0)));
    return lengths;
  }();
  return kLengths;
}

}  // namespace

ROW_ROUTINE void BlurCross(ConstPlane from, Plane to, LongPoint size) {
  ComputeFromNeighbours(from, to, size,
                        [](Neighbours n, uint8_t) { return (n.Sides() + 4 * n.At(0, 0) + 4) >> 3; });
}

ROW_ROUTINE void Blur3x3Weighted(ConstPlane from, Plane to, LongPoint size) {
  ComputeFromNeighbours(from, to, size, [](Neighbours n, uint8_t) {
    // The weights add up to 14, and 4681 / 65536 is just under 1 / 14; the 7 rounds to nearest. A
    // flat 255 gives 3577 * 4681 >> 16 = 255, so no clamp is needed.
    return (n.Corners() + 2 * (n.Sides() + n.At(0, 0)) + 7) * 4681 >> 16;
  });
}

ROW_ROUTINE void Mean3x3(ConstPlane from, Plane to, LongPoint size) {
  ComputeFromNeighbours(from, to, size, [](Neighbours n, uint8_t) {
    // Divides by 9 in the same way: a flat 255 gives 2299 * 7281 >> 16 = 255.
    return (n.Corners() + n.Sides() + n.At(0, 0) + 4) * 7281 >> 16;
  });
}

ROW_ROUTINE void SharpenCross(ConstPlane from, Plane to, LongPoint size) {
  ComputeFromNeighbours(from, to, size, [](Neighbours n, uint8_t) {
    // The weights add up to 4, so flat areas keep their value. A 200 among sides of 100 gives 1202
    // >> 2 = 300, which has to be clamped.
    return ClampToByte((8 * n.At(0, 0) - n.Sides() + 2) >> 2);
  });
}

ROW_ROUTINE void Sharpen3x3(ConstPlane from, Plane to, LongPoint size) {
  ComputeFromNeighbours(from, to, size, [](Neighbours n, uint8_t) {
    return ClampToByte((12 * n.At(0, 0) - n.Sides() - n.Corners() + 2) >> 2);
  });
}

ROW_ROUTINE void EdgeMagnitude(ConstPlane from, Plane to, LongPoint size, const MapTable& table) {
  ComputeFromNeighbours(from, to, size, [&table, lengths = Hypotenuses().data()](Neighbours n, uint8_t) {
    const int falling = n.At(1, 1) - n.At(-1, -1);
    const int rising = n.At(-1, 1) - n.At(1, -1);
    const int across = std::abs(falling + rising + 2 * (n.At(0, 1) - n.At(0, -1)));
    const int down = std::abs(falling - rising + 2 * (n.At(1, 0) - n.At(-1, 0)));
    const int longer = std::max(across, down);
    // The shorter side picks the factor for the longer one. For 30 and 40 the index is 30 * 256 /
    // 40 = 192, the factor 20480 and the length 40 * 20480 >> 14 = 50. Dividing by at least 1
    // covers flat areas, where both are 0.
    return table[std::min(255, longer * lengths[std::min(across, down) * 256 / std::max(longer, 1)] >> 14)];
  });
}

ROW_ROUTINE void LocalDeviation(ConstPlane from, Plane to, LongPoint size) {
  ComputeFromNeighbours(from, to, size, [](Neighbours n, uint8_t) {
    uint32_t sum = 0;
    uint32_t squares = 0;
    for (int i = 0; i < 9; ++i) {
      const uint32_t sample = n.At(i / 3 - 1, i % 3 - 1);
      sum += sample;
      squares += sample * sample;
    }
    // The difference is 81 times the variance, and 3120 / 65536 brings that to about 3.9 times. It
    // peaks at 1300500, with four pixels at 255 and five at 0: the product 4057560000 still fits
    // 32 unsigned bits, though not signed ones, and the root is 248, so it fits a byte.
    return static_cast<int>(std::sqrt(static_cast<float>((9 * squares - sum * sum) * 3120 >> 16)));
  });
}

ROW_ROUTINE void ContourLines(ConstPlane from, Plane to, LongPoint size, const Contours& contours) {
  // Nothing lies below 0 or above 255.
  const int upper = contours.upperLevel.value_or(0);
  const int lower = contours.lowerLevel.value_or(255);
  ComputeFromNeighbours(
      from, to, size, [=, mark = contours.mark, background = contours.background](Neighbours n, uint8_t) {
        const int least = std::min(std::min(n.At(-1, 0), n.At(1, 0)), std::min(n.At(0, -1), n.At(0, 1)));
        const int most = std::max(std::max(n.At(-1, 0), n.At(1, 0)), std::max(n.At(0, -1), n.At(0, 1)));
        // Joined with & and | rather than && and ||, so that both tests are worked out without a
        // branch.
        const bool isOnLine =
            ((n.At(0, 0) >= upper) & (least < upper)) | ((n.At(0, 0) <= lower) & (most > lower));
        return isOnLine ? mark : background;
      });
}

void WeighNeighbours(ConstPlane from, Plane to, LongPoint size, const CustomWeights& weights) {
  // Exact for powers of two, which round down before their sign counts.
  const bool isNegativePower =
      weights.scale < 0 && std::has_single_bit(static_cast<uint32_t>(-weights.scale));
  const int sign = isNegativePower ? -1 : 1;
  // A scale of 1 gives 2^23, so a sum of 256 would already overflow 32 bits; hence the 64-bit sum.
  // With a scale of -4 a sum of 3 becomes 0 and then changes sign, where a negative reciprocal
  // would round it down to -1.
  const int64_t reciprocal = (1 << 23) / (sign * weights.scale);
  ComputeFromNeighbours(from, to, size, [&](Neighbours n, uint8_t) {
    int64_t sum = 0;
    for (const CustomWeights::Tap& tap : weights.taps) sum += tap.weight * n.At(tap.at.v, tap.at.h);
    return std::clamp<int64_t>(sign * (sum * reciprocal >> 23) + weights.offset, 0, 255);
  });
}

}  // namespace rows
