/*
 * Turns a closed outline into a chain of cubic curves. A stack holds the parts still to be fitted,
 * each with the directions at its ends. A part gets a curve whose handles keep to those
 * directions; if it misses by too much, the part is split at the worst point, and both halves take
 * their direction there from one shared joint. Parts of two points become straight curves, so the
 * splitting comes to an end.
 */
#include "graphics/paths/curve_fitting.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "foundation/geometry/real_geometry.h"
#include "foundation/progress/abort.h"

// Schneider's method: fit one curve by least squares, and where that is not good enough, split at the worst
// point.
namespace {

using Points = std::span<const LongPoint>;

constexpr size_t kTangentPoints = 11;
// The cosine of 60 degrees: a turn that sharp or sharper is a corner.
constexpr double kCosineOfSharpestSmoothTurn = 0.5;
constexpr int kReparameterisations = 2;

// The directions in which the curves leave a point.
struct Joint {
  // Both point away from the joint, so they are opposites where the outline goes straight on.
  RealPoint backward;
  RealPoint forward;
  bool isSmooth = false;
};

struct OutlinePart {
  size_t first;
  size_t last;
  Joint start;
  Joint end;
};

struct Miss {
  int64_t distance = 0;
  size_t index = 0;
};

// An estimate without a square root, the longer side plus half of the shorter. It is never too
// short: a step of (3, 4), whose length is 5, gives 6.
int64_t OctagonalLength(LongPoint step) {
  const int64_t v = std::abs(step.v);
  const int64_t h = std::abs(step.h);
  return v + h - std::min(v, h) / 2;
}

// The line that fits the points best, turned to agree with `way`.
RealPoint PrincipalAxis(Points points, LongPoint way) {
  RealPoint mean;
  for (const LongPoint point : points) mean += ToRealPoint(point) * (1.0 / points.size());
  double stretch = 0;
  double skew = 0;
  for (const LongPoint point : points) {
    const RealPoint offset = ToRealPoint(point) - mean;
    stretch += offset.h * offset.h - offset.v * offset.v;
    skew += 2 * offset.h * offset.v;
  }
  // The sums give twice the angle of the axis, because a line turned by half a circle is the same
  // line.
  const double angle = std::atan2(skew, stretch) / 2;
  RealPoint axis{std::sin(angle), std::cos(angle)};
  // Points spread evenly, such as the four corners of a square, have no axis. The chord takes its
  // place, or the first step if the points end where they began.
  if (std::hypot(skew, stretch) < 1e-6) {
    axis = Normalize(
        ToRealPoint((points.back() == points.front() ? points[1] : points.back()) - points.front()));
  }
  const double agreement = DotProduct(axis, ToRealPoint(way));
  // An axis square to `way` cannot be turned to agree with it, so `way` itself serves.
  if (agreement == 0 && way != LongPoint{}) return Normalize(ToRealPoint(way));
  return agreement < 0 ? -axis : axis;
}

// `before` ends with the point and `after` starts with it.
Joint JointBetween(Points before, Points after) {
  // Both sides must have at least two points, as the step next to the joint is read from each.
  before = before.last(std::min(before.size(), kTangentPoints));
  after = after.first(std::min(after.size(), kTangentPoints));
  const LongPoint back = before[before.size() - 2] - before.back();
  const Joint corner{PrincipalAxis(before, back), PrincipalAxis(after, after[1] - after[0])};
  if (DotProduct(corner.backward, -corner.forward) <= kCosineOfSharpestSmoothTurn) return corner;

  // The shared point is left out once, so that it does not weigh double. One axis for both sides
  // makes the handles exact opposites, without which the curves would meet in a kink.
  std::vector<LongPoint> around(before.begin(), before.end() - 1);
  around.insert(around.end(), after.begin(), after.end());
  const RealPoint backward = PrincipalAxis(around, back);
  return {backward, -backward, true};
}

// Where a level or upright run of a traced outline ends.
bool IsCornerPoint(Points points, size_t index) {
  const LongPoint in = points[index] - points[index - 1];
  const LongPoint out = points[index + 1] - points[index];
  return (in.h == 0 && out.h != 0) || (in.v == 0 && out.v != 0);
}

std::vector<double> PlacesByChordLength(Points points) {
  std::vector<double> places{0};
  for (size_t i = 1; i < points.size(); ++i)
    places.push_back(places.back() + OctagonalLength(points[i] - points[i - 1]));
  // Keeps points that all coincide from being divided by 0.
  const double whole = std::max(places.back(), 1.0);
  for (double& place : places) place /= whole;
  return places;
}

std::array<double, 4> BernsteinWeights(double t) {
  const double s = 1 - t;
  return {s * s * s, 3 * t * s * s, 3 * t * t * s, t * t * t};
}

RealPoint PointAtPlace(const CubicSegment& curve, double place) {
  const std::array<double, 4> weights = BernsteinWeights(place);
  RealPoint point;
  for (size_t i = 0; i < curve.size(); ++i) point += ToRealPoint(curve[i]) * weights[i];
  return point;
}

CubicSegment FitHandles(Points points, const std::vector<double>& places, RealPoint forward,
                        RealPoint backward) {
  // With both handles on the ends, the rest of each point is explained by the two handle lengths
  // alone. The sums below are the normal equations for those lengths, solved by Cramer's rule.
  const CubicSegment chord{points.front(), points.front(), points.back(), points.back()};
  double aa = 0, ab = 0, bb = 0, ar = 0, br = 0;
  for (size_t i = 0; i < points.size(); ++i) {
    const std::array<double, 4> weights = BernsteinWeights(places[i]);
    const RealPoint a = forward * weights[1];
    const RealPoint b = backward * weights[2];
    const RealPoint rest = ToRealPoint(points[i]) - PointAtPlace(chord, places[i]);
    aa += DotProduct(a, a);
    ab += DotProduct(a, b);
    bb += DotProduct(b, b);
    ar += DotProduct(a, rest);
    br += DotProduct(b, rest);
  }
  const double determinant = aa * bb - ab * ab;
  // The limit is relative, so the scale of the outline does not matter. A single inner point
  // between parallel directions, for example, cannot tell the two lengths apart and gets the
  // chord.
  if (determinant <= aa * bb * 1e-11) return chord;
  const auto handle = [&](LongPoint end, RealPoint direction, double length) {
    // A negative length would send the handle out backwards, so it stays on the end instead.
    const RealPoint tip = ToRealPoint(end) + direction * std::max(length / determinant, 0.0);
    return LongPoint{RealToLong(tip.v), RealToLong(tip.h)};
  };
  return {chord[0], handle(chord[0], forward, ar * bb - br * ab),
          handle(chord[3], backward, br * aa - ar * ab), chord[3]};
}

// Corners come first: they are the better places to split.
Miss WorstMiss(Points points, const std::vector<double>& places, const CubicSegment& curve,
               double tolerance) {
  Miss worst{0, points.size() / 2};
  for (const bool corners : {true, false}) {
    for (size_t i = 1; i + 1 < points.size(); ++i) {
      if (IsCornerPoint(points, i) != corners) continue;
      const RealPoint miss = PointAtPlace(curve, places[i]) - ToRealPoint(points[i]);
      const int64_t distance = OctagonalLength(Round(miss));
      if (distance >= worst.distance) worst = {distance, i};
    }
    // A corner that misses by the tolerance ends the search, even if some other point misses by
    // more.
    if (worst.distance >= tolerance) break;
  }
  return worst;
}

// One step of Newton's method toward the place that is nearest to the point.
double BetterPlace(const CubicSegment& curve, LongPoint point, double t) {
  std::array<RealPoint, 3> steps;
  for (size_t i = 0; i < steps.size(); ++i)
    steps[i] = (ToRealPoint(curve[i + 1]) - ToRealPoint(curve[i])) * 3;
  const RealPoint early = steps[0] * (1 - t) + steps[1] * t;
  const RealPoint late = steps[1] * (1 - t) + steps[2] * t;
  const RealPoint velocity = early * (1 - t) + late * t;
  const RealPoint miss = PointAtPlace(curve, t) - ToRealPoint(point);
  // The slope of miss times velocity, a product that is 0 where the curve is nearest; `(late -
  // early) * 2` is the curve's second derivative.
  const double slope = LengthSquared(velocity) + DotProduct(miss, (late - early) * 2);
  return slope == 0 ? t : std::clamp(t - DotProduct(miss, velocity) / slope, 0.0, 1.0);
}

std::pair<CubicSegment, Miss> FitOneCurve(Points points, const OutlinePart& part, double tolerance) {
  std::vector<double> places = PlacesByChordLength(points);
  for (int round = 0;; ++round) {
    const CubicSegment curve = FitHandles(points, places, part.start.forward, part.end.backward);
    const Miss miss = WorstMiss(points, places, curve, tolerance);
    // At a tolerance of 4, a first miss of 16 or more is not worth better places, and the part is
    // split at once.
    const bool isHopeless = round == 0 && miss.distance >= tolerance * tolerance;
    if (miss.distance < tolerance || isHopeless || round == kReparameterisations) return {curve, miss};
    for (size_t i = 1; i + 1 < points.size(); ++i) places[i] = BetterPlace(curve, points[i], places[i]);
  }
}

CubicSegment StraightCurve(LongPoint from, LongPoint to) {
  return {from,
          {(2 * from.v + to.v + 1) / 3, (2 * from.h + to.h + 1) / 3},
          {(from.v + 2 * to.v + 2) / 3, (from.h + 2 * to.h + 2) / 3},
          to};
}

}  // namespace

std::vector<FittedCurve> FitCurvesToOutline(std::span<const LongPoint> outline, Fixed tolerance) {
  if (outline.size() < 2) return {};
  const Joint seam = JointBetween(outline, outline);
  std::vector<OutlinePart> waiting{{0, outline.size() - 1, seam, seam}};
  std::vector<FittedCurve> curves;
  while (!waiting.empty()) {
    CheckForAbort();
    const OutlinePart part = waiting.back();
    waiting.pop_back();
    const Points points = outline.subspan(part.first, part.last - part.first + 1);
    if (points.size() == 2) {
      // These handles lie on the line and ignore the joints, so neither end is marked as smooth.
      curves.push_back({StraightCurve(points[0], points[1])});
      continue;
    }
    const auto [curve, miss] = FitOneCurve(points, part, FixedToReal(tolerance));
    if (miss.distance < FixedToReal(tolerance)) {
      curves.push_back({curve, part.start.isSmooth, part.end.isSmooth});
      continue;
    }
    // The index is never that of an end, so both halves have at least two points and fewer than
    // the part had: the loop ends even if no curve fits.
    const Joint joint = JointBetween(points.first(miss.index + 1), points.subspan(miss.index));
    // The later half goes in first, so that the earlier one comes out first and the curves keep
    // the outline's order.
    waiting.push_back({part.first + miss.index, part.last, joint, part.end});
    waiting.push_back({part.first, part.first + miss.index, part.start, joint});
  }
  return curves;
}
