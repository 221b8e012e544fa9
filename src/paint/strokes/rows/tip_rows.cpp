/*
 * Draws the ellipse of a brush tip as coverage bytes, and shifts, scales or lowers a tip that is
 * already drawn. ComputeTip turns each pixel's middle into coordinates in which the outline is a
 * circle, and CoverageAt derives the coverage from the distance to it, with tables in place of
 * roots and exponentials. ScaleTip works in two passes, down the columns and then along the rows.
 */
#include "paint/strokes/rows/tip_rows.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>

#include "pixels/rows/arithmetic.h"
#include "pixels/rows/sample_loop.h"

namespace rows {
namespace {

struct TipTables {
  TipTables() {
    constexpr int kTailStart = 935;
    for (size_t i = 0; i < hypotenuse.size(); ++i) {
      hypotenuse[i] = static_cast<uint16_t>(std::lround(16384 * std::hypot(1, i / 256.0)));
    }
    for (int i = 0; i < std::ssize(bell); ++i) {
      const double x = i / 1024.0;
      // The tail is straight, so that the bell ends at 0.
      const double height = i < kTailStart ? 65280 * std::exp(-6.234 * x * x) : 4.04 * (1024 - i);
      bell[i] = static_cast<uint16_t>(std::lround(height));
    }
  }

  std::array<uint16_t, 257> hypotenuse;  // by the short side in 256ths of the long one
  std::array<uint16_t, 1024> bell;       // from the middle outward, in 256ths of a level
};

// The outline lies where the length of (u, v) is 65536.
uint8_t CoverageAt(const TipTables& tables, const TipGeometry& tip, uint32_t u, uint32_t v, uint8_t noise) {
  const auto [small, big] = std::minmax(u, v);
  // Beyond this the point is outside whatever the other side is, and up to it the product for the
  // length fits in 32 bits.
  if (big > 65535) return 0;
  if (big == 0) return 255;
  // Sides of 30000 and 40000 give entry 192, which is 1.25 times 16384, and so a length of 50000.
  const uint32_t length = tables.hypotenuse[small * 256 / big] * big >> 14;
  if (length > 65535) return 0;
  const uint64_t depth = (uint64_t{65536 - length} << 16) / tip.softness;
  if (depth > 65535) return 255;
  // The depth is at least 1 here, since the length is below 65536 and the softness at most 65535.
  // The quotient is then at least 1 too, and taking 1 off can't wrap.
  if (tip.edge == TipEdge::kRamp) return static_cast<uint8_t>((255 * depth + 65535) / 65536 - 1);
  return static_cast<uint8_t>((tables.bell[(1024 - (depth + 63) / 64) % 1024] + noise) >> 8);
}

void ScaleColumns(ConstPlane from, Plane to, LongPoint size, int centre, int scale) {
  for (int row = 0; row < size.v; ++row) {
    // Maps the row's middle back into the source. Scale 510, centre 12 and row 0 give -80 - 32 +
    // 192 = 80, which is row 1 and 16/64 of the way to row 2.
    const int place = (4 * row - centre + 2) * 4080 / scale - 32 + 16 * centre;  // in 64ths of a pixel
    const int above = place >> 6;
    const auto weight = static_cast<uint8_t>(4 * (place & 63));
    for (int i = 0; i < size.h; ++i) {
      const auto at = [&](int v) { return v >= 0 && v < size.v ? from[{v, i}] : uint8_t{0}; };
      to[{row, i}] = Product(Inverse(weight), at(above)) + Product(weight, at(above + 1));
    }
  }
}

}  // namespace

void ComputeTip(const TipGeometry& tip, ConstPlane noise, Plane to, LongPoint size) {
  static const TipTables kTables;
  for (int row = 0; row < size.v; ++row) {
    // Both coordinates count 16ths of a pixel from the middle of the ellipse.
    const int32_t y = 16 * row + 4 * (2 - tip.phase.v);
    for (int i = 0; i < size.h; ++i) {
      const int32_t x = 16 * i + 4 * (2 - tip.phase.h);
      to[{row, i}] = CoverageAt(kTables, tip, std::abs(x * tip.cosine - y * tip.sine) / tip.radiusA,
                                std::abs(x * tip.sine + y * tip.cosine) / tip.radiusB, noise[{row, i}]);
    }
  }
}

void ShiftByQuarters(ConstPlane from, ConstPlane noise, Plane to, LongPoint size, int phase) {
  if (phase < 1 || phase > 3) return;
  const auto mix = [phase](uint8_t here, uint8_t next, uint8_t n, uint8_t& result) {
    // Halves leave a remainder of 0 or 2, for which one random bit is enough; quarters need two.
    const int dither = phase == 2 ? 2 * (n & 1) : n & 3;
    result = static_cast<uint8_t>(((4 - phase) * here + phase * next + dither) >> 2);
  };
  ForEachSample(size, mix, from, from.From({0, 1}), noise, to);
}

void ScaleTip(ConstPlane from, Plane between, Plane to, LongPoint size, LongPoint centre, int scale) {
  ScaleColumns(from, between, size, centre.v, scale);
  // Transposed planes turn rows into columns, so size and centre change their axis too.
  ScaleColumns(between.Transposed(), to.Transposed(), {size.h, size.v}, centre.h, scale);
}

void LowerTip(ConstPlane from, Plane to, LongPoint size, uint8_t threshold) {
  ForEachSample(
      size, [=](uint8_t value, uint8_t& result) { result = ClampToByte(value - threshold); }, from, to);
}

}  // namespace rows
