/*
 * Computes the rank of a point in a cell, which for the round shape is highest in the centre and
 * lowest in the corners; signs are dropped, so the four quadrants are alike.
 */
#include "print/screens/spot_values.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int64_t kOne = 32767;
constexpr int64_t kHighest = INT32_MAX;

constexpr int64_t Squared(int64_t value) {
  return value * value;
}

int64_t NearCentre(int64_t u, int64_t v) {
  return kHighest - Squared(u) - Squared(v);
}

int64_t NearCorner(int64_t u, int64_t v) {
  return Squared(kOne - u) + Squared(kOne - v) - kHighest;
}

int64_t DiamondValue(int64_t u, int64_t v) {
  // The three parts don't overlap in value. With u and v both 16384 the middle one gives 32767 -
  // 13926 - 16384 = 2457, far below the round part, while the corner part is negative and far
  // lower still.
  constexpr int kEndOfRoundPart = 24576;  // 0.75
  constexpr int kStartOfCorner = 40304;   // 1.23
  if (u + v <= kEndOfRoundPart) return NearCentre(u, v);
  return u + v < kStartOfCorner ? kOne - 85 * u / 100 - v : NearCorner(u, v);
}

int64_t EllipseValue(int64_t u, int64_t v) {
  const int64_t beyond = 3 * u + 4 * v - 3 * (kOne + 1);
  if (beyond < 0) return kHighest - (Squared(u) + Squared(4 * v / 3)) / 2;
  if (beyond <= kOne) return -beyond;
  return (Squared(kOne - u) + Squared(4 * (kOne - v) / 3)) / 2 - kHighest;
}

int64_t ValueInQuadrant(DotShape shape, int64_t u, int64_t v) {
  switch (shape) {
    case DotShape::kDiamond: return DiamondValue(u, v);
    case DotShape::kEllipse: return EllipseValue(u, v);
    case DotShape::kLine: return kOne - v;
    case DotShape::kSquare: return kOne - std::max(u, v);
    case DotShape::kCross: return kOne - std::min(u, v);
    case DotShape::kRound:
    case DotShape::kCustom: break;
  }
  return u + v <= kOne ? NearCentre(u, v) : NearCorner(u, v);
}

}  // namespace

// The cast loses nothing while u and v are within 32767 either way: the extremes are INT32_MAX and
// its negative.
int32_t SpotValue(DotShape shape, int u, int v) {
  return static_cast<int32_t>(ValueInQuadrant(shape, std::abs(u), std::abs(v)));
}
