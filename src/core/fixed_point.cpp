/*
 * Computes quotients, roots, sines, angles and curve crossings in fixed point, with 64 bits for
 * the steps in between. Sine and ArcTangent first fold their argument into a small range, where a
 * short series is enough, and then undo the folding. Doubles serve only for conversions and for
 * the first guess of a root, which integers then correct.
 */
#include "core/fixed_point.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <initializer_list>
#include <limits>
#include <utility>

namespace {

using Limits = std::numeric_limits<int32_t>;

constexpr Fixed kOctant = kQuarterTurn / 2;

int32_t DivideScaled(int32_t a, int32_t b, int64_t one) {
  if (b == 0) return a < 0 ? Limits::min() : Limits::max();
  // The product is at most 2^61 in size. Clamping catches quotients such as INT32_MIN / -1.
  return static_cast<int32_t>(std::clamp<int64_t>(a * one / b, Limits::min(), Limits::max()));
}

// The highest order comes first.
Fraction Polynomial(Fraction x, std::initializer_list<Fraction> coefficients) {
  Fraction sum = 0;
  for (const Fraction coefficient : coefficients) sum = MultiplyFraction(sum, x) + coefficient;
  return sum;
}

Fraction Sine(int64_t angle) {
  // A negative angle moves on by half a turn, since sin(-x) = sin(x + pi). Minus a quarter turn
  // gives octant 2 + 4 = 6 and a rest of 0, so the cosine series answers 1 and the last line makes
  // it -1.
  const int64_t octant = (std::abs(angle) / kOctant + (angle < 0 ? 4 : 0)) % 8;
  auto reduced = static_cast<Fixed>(std::abs(angle) % kOctant);
  // Odd octants are measured back from their far end, so the series only see angles up to an
  // eighth of a turn.
  if (octant % 2 == 1) reduced = kOctant - reduced;

  // Both series are in half the angle, which keeps their coefficients within a Fraction.
  const Fraction half = reduced << 13;
  const Fraction square = MultiplyFraction(half, half);
  const bool nearZero = octant % 4 == 0 || octant % 4 == 3;
  const Fraction value =
      nearZero ? MultiplyFraction(
                     Polynomial(square, {1514941, -27269092, 286327093, -1431643586, 2147477558}), half)
               : Polynomial(square, {-302987, 6817254, -95442094, 715819763, -2147471468, kFractionOne});
  return octant < 4 ? value : -value;
}

// Of a ratio from 0 to 1.
Fixed ArcTangent(Fraction ratio) {
  constexpr Fraction kTangentOfHalfOctant = 444758426;
  constexpr Fraction kCorrection = 1073744869;  // for the terms that the series leaves out

  // Larger ratios go through tan(x / 2) = (sqrt(1 + t²) - 1) / t, which takes 1 down to 0.414; the
  // angle is doubled at the end.
  const bool halved = ratio > kTangentOfHalfOctant;
  if (halved) {
    // The sum reaches 2, which only fits without a sign.
    const uint32_t squareOfSecant = static_cast<uint32_t>(MultiplyFraction(ratio, ratio)) + kFractionOne;
    ratio = DivideFraction(FractionSquareRoot(static_cast<Fraction>(squareOfSecant)) - kFractionOne, ratio);
  }
  const Fraction series = Polynomial(MultiplyFraction(ratio, ratio),
                                     {119304647, -153391689, 214748365, -357913941, kFractionOne});
  const Fraction angle = MultiplyFraction(MultiplyFraction(series, ratio), kCorrection);
  return (halved ? 2 * angle : angle) >> 14;
}

}  // namespace

int32_t RoundFixed(Fixed value) {
  // INT32_MIN has no positive counterpart in 32 bits. Its magnitude rounds to 32768, which is in
  // range only below zero.
  const auto magnitude = static_cast<int32_t>((std::abs(int64_t{value}) + kFixedOne / 2) >> 16);
  return value < 0 ? -magnitude : std::min(magnitude, 32767);
}

int32_t RealToLong(double value) {
  // NaN would pass through the clamp, and its conversion to an integer is undefined.
  if (std::isnan(value)) return 0;
  return static_cast<int32_t>(std::clamp<double>(value, Limits::min(), Limits::max()));
}

Fixed RealToFixed(double value) {
  return RealToLong(value * kFixedOne);
}

Fraction RealToFraction(double value) {
  return RealToLong(value * kFractionOne);
}

Fixed DivideFixed(Fixed a, Fixed b) {
  return DivideScaled(a, b, kFixedOne);
}

Fraction DivideFraction(Fraction a, Fraction b) {
  return DivideScaled(a, b, kFractionOne);
}

int32_t MultiplyDivideLongs(int32_t a, int32_t b, int32_t c) {
  if (c == 0) return 0;
  const int64_t product = int64_t{a} * b;
  // Division cuts -7 / 2 to -3; a remainder and differing signs take off one more, for -4.
  const bool cutUpward = product % c != 0 && (product < 0) != (c < 0);
  const int64_t quotient = product / c - (cutUpward ? 1 : 0);
  return std::in_range<int32_t>(quotient) ? static_cast<int32_t>(quotient) : 0;
}

Fraction QuadraticZeroCrossing(int32_t a, int32_t b, int32_t c) {
  // Mirrored, if need be, so that the function falls through zero.
  const int64_t sign = a < 0 || (a == 0 && c > 0) ? -1 : 1;
  const int64_t start = sign * a;
  const int64_t middle = sign * b;
  const int64_t end = sign * c;
  // A curve stays within the range of its control values, so without a negative one it cannot fall
  // below zero.
  if ((end >= 0 && middle >= 0) || (start == 0 && (end == 0 || middle <= 0))) return -1;

  // Each round keeps one half of the curve and doubles its values.
  int64_t value = start;
  int64_t firstDrop = start - middle;
  int64_t secondDrop = middle - end;
  Fraction parameter = 0;
  for (int round = 0; round < 30; ++round) {
    const int64_t meanDrop = (firstDrop + secondDrop) >> 1;
    const int64_t excess = meanDrop - value + firstDrop;
    parameter *= 2;
    // Takes the first half if its middle or end value is negative, otherwise the second. For 1000,
    // 0, -1000 the first round goes right and the other 29 left, which leaves 2^29, or one half.
    if (firstDrop - value > value || excess > value) {
      value *= 2;
      secondDrop = meanDrop;
    } else {
      value -= excess;
      if (meanDrop < value && meanDrop + secondDrop < value) return -1;
      firstDrop = meanDrop;
      ++parameter;
    }
  }
  return parameter;
}

uint32_t WideSquareRoot(uint64_t value) {
  // A double has 53 bits, so for large values the guess can be off either way until the loops
  // settle it.
  auto root = static_cast<uint64_t>(std::sqrt(static_cast<double>(value)));
  while (root * root > value) --root;
  while ((root + 1) * (root + 1) <= value) ++root;
  return static_cast<uint32_t>(root);
}

uint32_t LongSquareRoot(uint32_t value) {
  return WideSquareRoot(value);
}

Fraction FractionSquareRoot(Fraction value) {
  // The shift makes up for the scale that a root halves. The unsigned cast lets ArcTangent pass
  // values up to 2.
  return static_cast<Fraction>(WideSquareRoot(uint64_t{static_cast<uint32_t>(value)} << 30));
}

Fraction SineFraction(Fixed angle) {
  return Sine(angle);
}

Fraction CosineFraction(Fixed angle) {
  // Added in 64 bits, as the sum can exceed a Fixed.
  return Sine(int64_t{angle} + kQuarterTurn);
}

Fixed AngleFromDeltas(int32_t h, int32_t v) {
  if (h == 0 && v == 0) return 0;
  const int64_t width = std::abs(int64_t{h});
  const int64_t height = std::abs(int64_t{v});
  Fixed angle =
      ArcTangent(static_cast<Fraction>(std::min(width, height) * kFractionOne / std::max(width, height)));
  // Unfolds from the first octant, in this order: for (0, -5) the angle goes from 0 to a quarter
  // turn and then to minus that.
  if (height > width) angle = kQuarterTurn - angle;
  if (h < 0) angle = kHalfTurn - angle;
  return v < 0 ? -angle : angle;
}
