#pragma once

#include <cstdint>

using Fixed = int32_t;     // 16.16; angles are radians in this form
using Fraction = int32_t;  // 2.30

inline constexpr Fixed kFixedOne = 1 << 16;
inline constexpr Fraction kFractionOne = 1 << 30;
inline constexpr Fixed kQuarterTurn = 102944;
inline constexpr Fixed kHalfTurn = 2 * kQuarterTurn;

constexpr Fixed IntToFixed(int32_t value) {
  return value << 16;
}
// Toward minus infinity.
constexpr int32_t FixedToInt(Fixed value) {
  return value >> 16;
}
// To the nearest, halves away from zero, within 16 bits.
int32_t RoundFixed(Fixed value);

constexpr double FixedToReal(Fixed value) {
  return static_cast<double>(value) / kFixedOne;
}
constexpr double FractionToReal(Fraction value) {
  return static_cast<double>(value) / kFractionOne;
}
// These three cut toward zero and saturate.
int32_t RealToLong(double value);
Fixed RealToFixed(double value);
Fraction RealToFraction(double value);

// Products are cut toward zero and must fit.
constexpr Fixed MultiplyFixed(Fixed a, Fixed b) {
  return static_cast<Fixed>(int64_t{a} * b / kFixedOne);
}
constexpr Fraction MultiplyFraction(Fraction a, Fraction b) {
  return static_cast<Fraction>(int64_t{a} * b / kFractionOne);
}
// Quotients are cut toward zero and saturate, also for a divisor of 0.
Fixed DivideFixed(Fixed a, Fixed b);
Fraction DivideFraction(Fraction a, Fraction b);
// a * b / c toward minus infinity; 0 if c is 0 or the result does not fit.
int32_t MultiplyDivideLongs(int32_t a, int32_t b, int32_t c);

// a at weight 0, b at weight 1.
constexpr int32_t InterpolateByFraction(int32_t a, int32_t b, Fraction weight) {
  return static_cast<int32_t>(
      (a * (int64_t{kFractionOne} - weight) + int64_t{b} * weight + kFractionOne / 2) >> 30);
}
// Where in [0, 1) the quadratic Bezier function with these control values crosses zero; -1 if nowhere.
Fraction QuadraticZeroCrossing(int32_t a, int32_t b, int32_t c);

// Roots are rounded down. The wide one takes values below 2^62.
uint32_t WideSquareRoot(uint64_t value);
uint32_t LongSquareRoot(uint32_t value);
Fraction FractionSquareRoot(Fraction value);

// Polynomials in integers, so that every machine gets the same bits.
Fraction SineFraction(Fixed angle);
Fraction CosineFraction(Fixed angle);
// 0 along +h, a quarter turn along +v, in (-pi, pi].
Fixed AngleFromDeltas(int32_t h, int32_t v);
