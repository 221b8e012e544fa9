/*
 * Does the geometry between pixels: rounding, lengths, the point where a line leaves a rectangle,
 * and affine maps. Both forms of EdgePointToward share WayToEdge, which answers an offset from the
 * start and not a place. MapRectToRect composes its map from simple ones with Concat, which in
 * turn relies on Apply for the translation.
 */
#include "foundation/geometry/real_geometry.h"

#include <algorithm>
#include <cmath>

#include "codes/foundation/geometry.h"
#include "core/failure.h"
#include "core/fixed_point.h"

namespace {

// The way from `from` to the point where the line leaves the rectangle.
RealPoint WayToEdge(RealPoint from, RealPoint toward, const RealRect& rect) {
  const RealPoint direction = toward - from;
  const RealPoint room =
      RealPoint{direction.v < 0 ? rect.top : rect.bottom, direction.h < 0 ? rect.left : rect.right} - from;
  const double downFirst = room.v * direction.h;
  const double acrossFirst = room.h * direction.v;
  // Compares room.v / direction.v with room.h / direction.h, multiplied out to avoid dividing by
  // zero. From {5, 5} toward {6, 1} in a square of 10 the products are -20 and -5, so the left
  // edge is met first, at -5 / -4 = 1.25 further down.
  if (std::abs(downFirst) <= std::abs(acrossFirst)) {
    // With direction.v at 0 this branch is reached only if downFirst is 0 too, and 0 / 0 would be
    // no number.
    return {room.v, direction.v == 0 ? 0 : downFirst / direction.v};
  }
  // direction.h cannot be 0 here, as downFirst would be 0 and the branch above taken.
  return {acrossFirst / direction.h, room.h};
}

int32_t RoundBetweenNeighbours(double previous, double value, double next) {
  // The order of the tests matters only through the previous corner: 3, 1.5, 0 goes down to 1, and
  // 0, 1.2, 1 goes up to 2. What fits neither goes to the nearest, halves up.
  if (previous > value && previous >= next) return RealToLong(std::floor(value));
  if (value > previous && value >= next) return RealToLong(std::ceil(value));
  return RealToLong(std::floor(value + 0.5));
}

}  // namespace

LongPoint Round(RealPoint point) {
  return {RealToLong(std::round(point.v)), RealToLong(std::round(point.h))};
}

double Length(RealPoint point) {
  return std::sqrt(LengthSquared(point));
}

RealPoint Normalize(RealPoint point) {
  const double length = Length(point);
  return length == 0 ? point : RealPoint{point.v / length, point.h / length};
}

RealRect IntersectRealRects(const RealRect& a, const RealRect& b) {
  if (a.Overlaps(b)) return a.Intersect(b);
  // The larger top and the larger left place the empty result: {0, 5, 2, 7} and {4, 0, 6, 9} give
  // {4, 5, 4, 5}.
  return RealRect::At({std::max(a.top, b.top), std::max(a.left, b.left)}, {});
}

RealPoint EdgePointToward(RealPoint from, RealPoint toward, const RealRect& rect) {
  return from + WayToEdge(from, toward, rect);
}

LongPoint EdgePointToward(LongPoint from, LongPoint toward, const LongRect& rect) {
  // Rounding the way and not the sum treats both directions alike: from 5, ways of 2.5 and -2.5
  // end at 8 and 2.
  return from + Round(WayToEdge(ToRealPoint(from), ToRealPoint(toward), ToRealRect(rect)));
}

LongPoint RoundQuadCorner(RealPoint previous, RealPoint corner, RealPoint next) {
  return {RoundBetweenNeighbours(previous.v, corner.v, next.v),
          RoundBetweenNeighbours(previous.h, corner.h, next.h)};
}

AffineMatrix AffineMatrix::MapRectToRect(const RealRect& source, const RealRect& destination) {
  if (source.Width() == 0 || source.Height() == 0) RaiseFailure(kErrEmptySourceRect);
  // The source's corner has to reach the origin before scaling, or its offset would be scaled as
  // well.
  return Translation(-source.TopLeft())
      .Concat(Scaling({destination.Height() / source.Height(), destination.Width() / source.Width()}))
      .Concat(Translation(destination.TopLeft()));
}

AffineMatrix AffineMatrix::Concat(const AffineMatrix& second) const {
  // The combined translation is where the second map sends this one's. Points take v first, hence
  // ty before tx.
  const RealPoint origin = second.Apply({ty, tx});
  return {.a = a * second.a + b * second.c,
          .b = a * second.b + b * second.d,
          .c = c * second.a + d * second.c,
          .d = c * second.b + d * second.d,
          .tx = origin.h,
          .ty = origin.v};
}

RealPoint AffineMatrix::Apply(RealPoint point) const {
  return {b * point.h + d * point.v + ty, a * point.h + c * point.v + tx};
}
