/*
 * Checks the fixed-point functions against exact results at their limits, and the angles against
 * the real functions within a tolerance.
 */
#include "core/fixed_point.h"

#include <gmock/gmock.h>

#include <cmath>

namespace {

TEST(FixedPointTest, RoundsAndSaturates) {
  // Both sides are widened to 64 bits, so that signed and unsigned results share one table. The
  // pairs cover division by zero, saturation, ties and the direction of each cut: -1 / 3 is
  // -21845.33 in units of a Fixed and must give -21845.
  const std::pair<int64_t, int64_t> cases[] = {
      {MultiplyFixed(0x18000, 0x18000), 0x24000},
      {MultiplyFixed(-1, 1), 0},
      {DivideFixed(0, 0), INT32_MAX},
      {DivideFixed(-kFixedOne, 0), INT32_MIN},
      {DivideFixed(0x7FFF0000, 0x8000), INT32_MAX},
      {DivideFraction(INT32_MIN, -1), INT32_MAX},
      {DivideFixed(-1, 3), -21845},
      {RoundFixed(RealToFixed(2.5)), 3},
      {RoundFixed(RealToFixed(-2.5)), -3},
      {RoundFixed(RealToFixed(-1.25)), -1},
      {RoundFixed(INT32_MAX), 32767},
      {RoundFixed(INT32_MIN), -32768},
      {RealToLong(-2.9), -2},
      {RealToLong(3e9), INT32_MAX},
      {MultiplyDivideLongs(-7, 1, 2), -4},
      {MultiplyDivideLongs(-7, 1, -2), 3},
      {MultiplyDivideLongs(7, 1, 0), 0},
      {MultiplyDivideLongs(INT32_MAX, 4, 2), 0},
      {InterpolateByFraction(INT32_MIN, INT32_MAX, kFractionOne), INT32_MAX},
      {LongSquareRoot(24), 4},
      {WideSquareRoot((uint64_t{1} << 62) - 1), INT32_MAX},
      {FractionSquareRoot(kFractionOne / 2), 759250124},
      {QuadraticZeroCrossing(1000, 0, -1000), kFractionOne / 2},
      {QuadraticZeroCrossing(1000, 500, 1000), -1},
      {AngleFromDeltas(-1000, 0), kHalfTurn},
      {AngleFromDeltas(0, INT32_MIN), -kQuarterTurn},
  };
  for (size_t i = 0; i < std::size(cases); ++i) EXPECT_EQ(cases[i].first, cases[i].second) << "case " << i;
}

TEST(FixedPointTest, AnglesAgreeWithTheRealOnes) {
  // Starts just past minus half a turn. There the sine is exactly 0, and the angle would come back
  // as plus half a turn.
  for (Fixed angle = -kHalfTurn + 100; angle < kHalfTurn; angle += 997) {
    EXPECT_NEAR(FractionToReal(SineFraction(angle)), std::sin(FixedToReal(angle)), 2e-5);
    EXPECT_NEAR(FractionToReal(CosineFraction(angle)), std::cos(FixedToReal(angle)), 2e-5);
    // The tolerance is in units of 1/65536 radian.
    EXPECT_NEAR(AngleFromDeltas(CosineFraction(angle), SineFraction(angle)), angle, 3);
  }
  EXPECT_NEAR(AngleFromDeltas(1000, 1000), kQuarterTurn / 2, 3);
}

TEST(FixedPointTest, FindsWhereAQuadraticCrossesZero) {
  // 3 - 4t, -(3 - 4t) and 1 - 4t².
  constexpr int32_t kUnit = 1 << 26;
  EXPECT_NEAR(FractionToReal(QuadraticZeroCrossing(3 * kUnit, kUnit, -kUnit)), 0.75, 1e-6);
  // The same line mirrored, which must cross at the same place.
  EXPECT_NEAR(FractionToReal(QuadraticZeroCrossing(-3 * kUnit, -kUnit, kUnit)), 0.75, 1e-6);
  // The drops between control values are 0 and 4 units, so this curve bends, while the other two
  // are straight.
  EXPECT_NEAR(FractionToReal(QuadraticZeroCrossing(kUnit, kUnit, -3 * kUnit)), 0.5, 1e-6);
}

}  // namespace
