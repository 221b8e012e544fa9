/*
 * Measures, tests and remaps quadrilaterals held as four corners in a fixed order. Functions that
 * change a quad take a copy and answer the new one, so calls share no state. Work stays in real
 * numbers until RoundQuad takes it to whole pixels; whether a quad can hold pixels is judged on
 * those rounded corners, because a sliver may collapse there.
 */
#include "commands/transform/quad.h"

#include <algorithm>
#include <cmath>

#include "pixels/image_limits.h"

namespace {

// What sines and sums leave of a number that should be whole, or a half.
constexpr double kRoundingNoise = 1e-6;

template <typename T>
BasicRect<T> BoundsOfCorners(const std::array<BasicPoint<T>, 4>& corners) {
  return BasicRect<T>::FromPoints(corners[0], corners[1])
      .Union(BasicRect<T>::FromPoints(corners[2], corners[3]));
}

}  // namespace

RealQuad QuadFromRect(const LongRect& rect) {
  const auto [top, left, bottom, right] = ToRealRect(rect);
  return {{{top, left}, {top, right}, {bottom, right}, {bottom, left}}};
}

RealQuad ToRealQuad(const Quad& quad) {
  RealQuad real;
  std::ranges::transform(quad, real.begin(), ToRealPoint);
  return real;
}

Quad RoundQuad(const RealQuad& quad) {
  // Rounding halves away from zero would take -2.5 and 2.5 to -3 and 3 and stretch a side of 5 to
  // 6; this gives -2 and 3. With the noise term 2.4999999 still counts as a half.
  const auto round = [](double value) { return std::floor(value + 0.5 + kRoundingNoise); };
  Quad rounded;
  std::ranges::transform(quad, rounded.begin(), [&](RealPoint corner) {
    return Round({round(corner.v), round(corner.h)});
  });
  return rounded;
}

LongRect QuadBounds(const Quad& quad) {
  return BoundsOfCorners(quad);
}

RealPoint QuadCentre(const RealQuad& quad) {
  return (quad[0] + quad[1] + quad[2] + quad[3]) * 0.25;
}

RealPoint LongerSides(const Quad& quad) {
  const auto length = [&](int edge) { return Length(ToRealPoint(quad[CornerAfter(edge)] - quad[edge])); };
  return {std::max(length(1), length(3)), std::max(length(0), length(2))};
}

bool QuadContains(const RealQuad& quad, RealPoint point) {
  bool inside = false;
  for (int edge = 0; edge < 4; ++edge) {
    // Counts the edges that lie at or left of the point; an odd number means inside. The half-open
    // range of v skips level edges and keeps a corner from counting for both the edge above it and
    // the one below.
    const auto [upper, lower] = std::ranges::minmax(quad[edge], quad[CornerAfter(edge)], {}, &RealPoint::v);
    if (upper.v <= point.v && point.v < lower.v && CrossProduct(point - upper, lower - upper) >= 0)
      inside = !inside;
  }
  return inside;
}

bool IsQuadMirrored(const RealQuad& quad) {
  // The cross product of the diagonals is twice the signed area: 40000 for an upright box of 100
  // by 200, -40000 once it is flipped.
  return CrossProduct(quad[2] - quad[0], quad[3] - quad[1]) < 0;
}

bool IsQuadConvex(const Quad& quad) {
  int bends = 0;
  for (int corner = 0; corner < 4; ++corner) {
    const LongPoint next = quad[CornerAfter(corner)];
    const double bend =
        CrossProduct(ToRealPoint(next - quad[corner]), ToRealPoint(quad[CornerAfter(corner, 2)] - next));
    bends += (bend > 0) - (bend < 0);
  }
  // A dent gives 3 - 1 = 2, crossed sides give 2 - 2 = 0, and a straight corner adds nothing.
  // Mirrored quads reach -4 and pass.
  return std::abs(bends) == 4;
}

bool IsQuadTooLarge(const RealQuad& quad) {
  const RealRect bounds = BoundsOfCorners(quad);
  return std::ceil(bounds.bottom) - std::floor(bounds.top) > kMaxImageSide ||
         std::ceil(bounds.right) - std::floor(bounds.left) > kMaxImageSide;
}

bool CanQuadHoldPixels(const RealQuad& quad) {
  return !IsQuadTooLarge(quad) && IsQuadConvex(RoundQuad(quad));
}

RealQuad MovedQuad(RealQuad quad, RealPoint offset) {
  for (RealPoint& corner : quad) corner += offset;
  return quad;
}

std::optional<RealQuad> QuadTakenAlong(RealQuad quad, const LongRect& rect, const RealQuad& corners) {
  const auto [a, b, c, d, e, f, g, h] = ProjectionOnto(corners);
  for (RealPoint& corner : quad) {
    // The position within `rect` as a fraction, so `rect` needs a width and a height.
    const double u = (corner.h - rect.left) / rect.Width();
    const double w = (corner.v - rect.top) / rect.Height();
    const double depth = g * u + h * w + 1;
    if (depth <= 0) return std::nullopt;
    corner = {(d * u + e * w + f) / depth, (a * u + b * w + c) / depth};
  }
  return quad;
}

RealQuad FlippedQuad(RealQuad quad, Flips flips) {
  const RealRect bounds = BoundsOfCorners(quad);
  for (RealPoint& corner : quad) {
    if (flips.horizontal) corner.h = bounds.left + bounds.right - corner.h;
    if (flips.vertical) corner.v = bounds.top + bounds.bottom - corner.v;
  }
  return quad;
}

RealQuad TurnedQuad(RealQuad quad, double radians) {
  const RealPoint centre = QuadCentre(quad);
  const double cosine = std::cos(radians);
  const double sine = std::sin(radians);
  for (RealPoint& corner : quad) {
    const RealPoint arm = corner - centre;
    // v grows downward, so a positive angle takes an arm that points right to one that points
    // down.
    corner = centre + RealPoint{arm.h * sine + arm.v * cosine, arm.h * cosine - arm.v * sine};
  }
  return quad;
}
