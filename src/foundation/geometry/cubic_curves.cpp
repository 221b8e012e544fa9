#include "foundation/geometry/cubic_curves.h"

#include <algorithm>
#include <cmath>

#include "foundation/geometry/real_geometry.h"

namespace {

// Negative when the coordinate never turns back.
Fraction FirstExtremum(const CubicSegment& segment, Orientation coordinate) {
  const auto rise = [&](int i) { return (segment[i + 1] - segment[i]).Coordinate(coordinate); };
  return QuadraticZeroCrossing(rise(0), rise(1), rise(2));
}

// For a segment that starts at an extremum, whatever rounding has made of its first handle.
Fraction NextExtremum(const CubicSegment& segment, Orientation coordinate) {
  return FirstExtremum({segment[0], segment[0], segment[2], segment[3]}, coordinate);
}

// The control values of a Bezier function of the fifth degree.
using Quintic = std::array<double, 6>;

// The function whose roots are the places where the way to the point is perpendicular to the curve. See
// Schneider, "Solving the nearest-point-on-curve problem", Graphics Gems, 1990.
Quintic ConvertToBezierForm(const CubicSegment& segment, LongPoint point) {
  constexpr double kWeights[3][4] = {{1.0, 0.6, 0.3, 0.1}, {0.4, 0.6, 0.6, 0.4}, {0.1, 0.3, 0.6, 1.0}};
  Quintic values = {};
  for (int i = 0; i < 4; ++i) {
    for (int j = 0; j < 3; ++j) {
      const RealPoint tangent = ToRealPoint(segment[j + 1] - segment[j]) * 3;
      values[i + j] += DotProduct(tangent, ToRealPoint(segment[i] - point)) * kWeights[j][i];
    }
  }
  return values;
}

std::pair<Quintic, Quintic> SubdivideQuinticAtHalf(Quintic right) {
  Quintic left;
  for (size_t round = 0; round < left.size(); ++round) {
    left[round] = right[0];
    for (size_t i = 0; i + round + 1 < right.size(); ++i) right[i] = (right[i] + right[i + 1]) / 2;
  }
  return {left, right};
}

// The function stands for the places from `start` to `start + width`. Adds its roots in rising order.
void FindBezierRoots(const Quintic& values, double start, double width, std::vector<double>& roots) {
  constexpr double kPrecision = 0x1p-32;
  const auto isNegative = [](double value) { return value < 0; };
  if (std::ranges::all_of(values, isNegative) || std::ranges::none_of(values, isNegative)) return;
  if (width <= kPrecision) return roots.push_back(start + width / 2);

  const auto [left, right] = SubdivideQuinticAtHalf(values);
  FindBezierRoots(left, start, width / 2, roots);
  FindBezierRoots(right, start + width / 2, width / 2, roots);
}

// As long as the dragged handle, and on the side of its own line that is nearer to that.
RealPoint RotateHandleOntoLine(RealPoint handle, RealPoint delta) {
  const RealPoint dragged = handle + delta;
  return Normalize(handle) * (DotProduct(handle, dragged) < 0 ? -Length(dragged) : Length(dragged));
}

std::pair<RealPoint, RealPoint> DragHandles(RealPoint first, RealPoint second, RealPoint delta) {
  constexpr double kNearlyParallel = 0.9375;  // the cosine between them
  if (first == RealPoint{} || second == RealPoint{} ||
      std::abs(DotProduct(Normalize(first), Normalize(second))) > kNearlyParallel) {
    return {RotateHandleOntoLine(first, delta), RotateHandleOntoLine(second, delta)};
  }
  // The middle of a curve moves by 3/8 of what its handles do.
  const RealPoint sum = delta * (8.0 / 3) + first + second;
  const double determinant = CrossProduct(first, second);
  return {first * (CrossProduct(sum, second) / determinant),
          second * (CrossProduct(first, sum) / determinant)};
}

}  // namespace

std::pair<CubicSegment, CubicSegment> SplitCubicAt(const CubicSegment& segment, Fraction place) {
  const auto mix = [place](LongPoint a, LongPoint b) {
    return LongPoint{InterpolateByFraction(a.v, b.v, place), InterpolateByFraction(a.h, b.h, place)};
  };
  const LongPoint early = mix(segment[0], segment[1]);
  const LongPoint between = mix(segment[1], segment[2]);
  const LongPoint late = mix(segment[2], segment[3]);
  const LongPoint before = mix(early, between);
  const LongPoint after = mix(between, late);
  const LongPoint cut = mix(before, after);
  return {{segment[0], early, before, cut}, {cut, after, late, segment[3]}};
}

std::vector<LongPoint> SplitCurvesAtExtrema(std::span<const LongPoint> chain, Orientation coordinate) {
  if (chain.empty()) return {};
  std::vector<LongPoint> result = {chain.front()};
  const auto add = [&](const CubicSegment& part) {
    result.insert(result.end(), part.begin() + 1, part.end());
  };

  for (size_t i = 0; i + 3 < chain.size(); i += 3) {
    CubicSegment rest = {chain[i], chain[i + 1], chain[i + 2], chain[i + 3]};
    for (const auto findExtremum : {FirstExtremum, NextExtremum}) {
      const Fraction place = findExtremum(rest, coordinate);
      if (place < 0) break;
      const auto [before, after] = SplitCubicAt(rest, place);
      add(before);
      rest = after;
    }
    add(rest);
  }
  return result;
}

Fraction NearestPointOnCurve(const CubicSegment& segment, LongPoint point) {
  std::vector<double> places = {0, 1};
  FindBezierRoots(ConvertToBezierForm(segment, point), 0, 1, places);
  return RealToFraction(std::ranges::min(places, {}, [&](double place) {
    const LongPoint onCurve = SplitCubicAt(segment, RealToFraction(place)).first.back();
    return LengthSquared(ToRealPoint(onCurve) - ToRealPoint(point));
  }));
}

CubicSegment ReshapeCurveAtMidpoint(const CubicSegment& segment, LongPoint delta) {
  const auto [first, second] = DragHandles(ToRealPoint(segment[1] - segment[0]),
                                           ToRealPoint(segment[2] - segment[3]), ToRealPoint(delta));
  return {segment[0], segment[0] + Round(first), segment[3] + Round(second), segment[3]};
}
