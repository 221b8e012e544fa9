#pragma once

#include "codes/foundation/geometry.h"
#include "core/geometry.h"

// Places between pixels.
using RealPoint = BasicPoint<double>;
using RealRect = BasicRect<double>;

constexpr RealPoint ToRealPoint(LongPoint point) {
  return {static_cast<double>(point.v), static_cast<double>(point.h)};
}

constexpr RealRect ToRealRect(const LongRect& rect) {
  const RealPoint topLeft = ToRealPoint(rect.TopLeft());
  return RealRect::At(topLeft, ToRealPoint(rect.BottomRight()) - topLeft);
}

// To the nearest, halves away from zero; it saturates.
LongPoint Round(RealPoint point);

constexpr RealPoint operator*(RealPoint point, double factor) {
  return {point.v * factor, point.h * factor};
}

constexpr double DotProduct(RealPoint a, RealPoint b) {
  return a.v * b.v + a.h * b.h;
}

// Positive when `b` lies clockwise of `a` on the screen.
constexpr double CrossProduct(RealPoint a, RealPoint b) {
  return a.h * b.v - b.h * a.v;
}

constexpr double LengthSquared(RealPoint point) {
  return DotProduct(point, point);
}

double Length(RealPoint point);
// Of length 1, unless it has none.
[[nodiscard]] RealPoint Normalize(RealPoint point);

// Unlike Intersect, an empty result keeps its top left corner.
RealRect IntersectRealRects(const RealRect& a, const RealRect& b);

// Where the line from a point inside the rectangle toward another leaves it.
RealPoint EdgePointToward(RealPoint from, RealPoint toward, const RealRect& rect);
LongPoint EdgePointToward(LongPoint from, LongPoint toward, const LongRect& rect);

// Rounds a corner of a quadrilateral, as a rule outward, so that the shape keeps all its pixels.
LongPoint RoundQuadCorner(RealPoint previous, RealPoint corner, RealPoint next);

// Maps h to a h + c v + tx, and v to b h + d v + ty.
struct AffineMatrix {
  double a = 1;
  double b = 0;
  double c = 0;
  double d = 1;
  double tx = 0;
  double ty = 0;

  static constexpr AffineMatrix Translation(RealPoint offset) { return {.tx = offset.h, .ty = offset.v}; }
  static constexpr AffineMatrix Scaling(RealPoint factors) { return {.a = factors.h, .d = factors.v}; }
  // A rectangle that is turned inside out mirrors. A source without width or height fails with
  // kErrEmptySourceRect.
  static AffineMatrix MapRectToRect(const RealRect& source, const RealRect& destination);

  // This one first, then the other.
  [[nodiscard]] AffineMatrix Concat(const AffineMatrix& second) const;
  RealPoint Apply(RealPoint point) const;
};
