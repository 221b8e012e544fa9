/*
 * Turns the drag of one handle into new corners for the whole quadrilateral. Scaling moves sides
 * parallel to themselves and finds the corners where lines cross; moving, distorting and
 * perspective shift corners directly; turning compares two angles. Each function works from the
 * quad it is given and keeps nothing between calls. DistortCorner and DragPerspective also limit
 * the drag by kMaxImageSide and keep the shape from folding.
 */
#include "commands/transform/quad_dragging.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "pixels/image_limits.h"

namespace {

constexpr double kTurningStep = std::numbers::pi / 12;
// The square of the distance within which a point counts as lying on a line.
constexpr double kOnTheLine = 0.49;

struct Line {
  RealPoint point;
  RealPoint direction;
};

Line LineThrough(RealPoint from, RealPoint to) {
  return {from, to - from};
}

// Parallel lines leave the corner where it is.
void MoveToCrossing(RealPoint& corner, Line first, Line second) {
  const double slant = CrossProduct(first.direction, second.direction);
  if (slant == 0) return;
  // Solves for how many times first.direction must be added to first.point to land on the second
  // line.
  corner =
      first.point + first.direction * (CrossProduct(second.point - first.point, second.direction) / slant);
}

RealPoint ProjectedOnto(RealPoint vector, RealPoint direction) {
  const double length = LengthSquared(direction);
  return length == 0 ? vector : direction * (DotProduct(vector, direction) / length);
}

RealPoint OnWholePixel(RealPoint point) {
  return ToRealPoint(Round(point));
}

int SideOf(RealPoint point, Line line) {
  const double cross = CrossProduct(point - line.point, line.direction);
  // The squared distance is compared without a root. Beside a diagonal line the nearest pixel is
  // 0.707 away, and its square, 0.5, just clears the limit. The test for zero also catches a line
  // without length.
  if (cross == 0 || cross * cross < kOnTheLine * LengthSquared(line.direction)) return 0;
  return cross > 0 ? 1 : -1;
}

// The nearest pixel on that side.
RealPoint KeptOnSide(RealPoint point, Line line, int side) {
  if (side == 0 || SideOf(point, line) == side) return point;
  const RealPoint foot = line.point + ProjectedOnto(point - line.point, line.direction);
  // Scaled so that its longer part is 1: each step reaches a new row or column. `side` must come
  // from SideOf with the same line; a line without length then gave 0 and has returned before this
  // division.
  const RealPoint normal = RealPoint{line.direction.h, -line.direction.v} *
                           (1 / std::max(std::abs(line.direction.v), std::abs(line.direction.h)));
  // Tries 0, 1, -1, 2, -2 and so on, moving outward from the foot on both sides until a pixel
  // fits.
  for (int steps = 0;; steps = steps > 0 ? -steps : 1 - steps) {
    const RealPoint candidate = OnWholePixel(foot + normal * steps);
    if (SideOf(candidate, line) == side) return candidate;
  }
}

// Only the part of `delta` across the edge has an effect, because both ends slide along the
// neighbouring sides. Lines come from `start`, so a second call for the opposite edge isn't
// influenced by the first.
void SlideEdge(RealQuad& quad, const RealQuad& start, int edge, RealPoint delta) {
  const int next = CornerAfter(edge);
  const Line moved = LineThrough(start[edge] + delta, start[next] + delta);
  MoveToCrossing(quad[edge], LineThrough(start[CornerAfter(edge, 3)], start[edge]), moved);
  MoveToCrossing(quad[next], LineThrough(start[CornerAfter(edge, 2)], start[next]), moved);
}

}  // namespace

RealQuad ScaleFromCorner(RealQuad quad, int corner, RealPoint delta, QuadDragRules rules) {
  const int opposite = CornerAfter(corner, 2);
  // On a box of 100 by 200, a delta of {0, 50} projected onto the diagonal becomes {20, 40}, which
  // gives 120 by 240.
  if (rules.constrained) delta = ProjectedOnto(delta, quad[corner] - quad[opposite]);
  if (rules.aboutCentre) {
    // Everything goes back by delta and the corner then forward by twice that: it ends at +delta,
    // the opposite corner at -delta.
    quad = MovedQuad(quad, -delta);
    delta = delta * 2;
  }
  for (const int steps : {1, 3}) {
    RealPoint& neighbour = quad[CornerAfter(corner, steps)];
    MoveToCrossing(neighbour, LineThrough(quad[opposite], neighbour),
                   {neighbour + delta, quad[corner] - neighbour});
  }
  // Has to come last, as the loop takes the directions of the dragged sides from the old corner.
  quad[corner] += delta;
  return quad;
}

RealQuad ScaleFromEdge(RealQuad quad, int edge, RealPoint delta, QuadDragRules rules) {
  const RealQuad start = quad;
  SlideEdge(quad, start, edge, delta);
  if (rules.aboutCentre) SlideEdge(quad, start, CornerAfter(edge, 2), -delta);
  return quad;
}

RealQuad MoveEdge(RealQuad quad, int edge, RealPoint delta, QuadDragRules rules) {
  if (rules.constrained) delta = ProjectedOnto(delta, quad[CornerAfter(edge)] - quad[edge]);
  for (const int steps : {0, 1}) {
    quad[CornerAfter(edge, steps)] += delta;
    // Each moved corner is paired with the one diagonally opposite, so the centre stays in place.
    if (rules.aboutCentre) quad[CornerAfter(edge, steps + 2)] -= delta;
  }
  return quad;
}

RealQuad DistortCorner(RealQuad quad, int corner, RealPoint delta) {
  RealPoint point = OnWholePixel(quad[corner] + delta);
  for (const RealPoint other : quad) {
    // Keeps the point within kMaxImageSide of each corner, its own old place included.
    point = RealRect::At(OnWholePixel(other), {}).InsetByPoint({-kMaxImageSide, -kMaxImageSide}).Pin(point);
  }
  const RealPoint next = OnWholePixel(quad[CornerAfter(corner)]);
  const RealPoint opposite = OnWholePixel(quad[CornerAfter(corner, 2)]);
  const RealPoint previous = OnWholePixel(quad[CornerAfter(corner, 3)]);
  // The corner must stay inside the two sides it doesn't touch, and across the diagonal of its
  // neighbours from the opposite corner. That is what keeps all bends alike.
  point = KeptOnSide(point, LineThrough(opposite, previous), SideOf(next, LineThrough(opposite, previous)));
  point = KeptOnSide(point, LineThrough(next, opposite), SideOf(previous, LineThrough(next, opposite)));
  quad[corner] =
      KeptOnSide(point, LineThrough(next, previous), -SideOf(opposite, LineThrough(next, previous)));
  return quad;
}

RealQuad DragPerspective(RealQuad quad, int corner, RealPoint delta, Orientation along) {
  const Orientation across =
      along == Orientation::kVertical ? Orientation::kHorizontal : Orientation::kVertical;
  const auto reach = [&](int other, Orientation axis) {
    return (quad[other] - quad[corner]).Coordinate(axis);
  };
  int partner = CornerAfter(corner);
  int facing = CornerAfter(corner, 3);
  // The partner is the neighbour that lies farther off in the direction `along`, whichever number
  // it has after a turn.
  if (std::abs(reach(facing, along)) > std::abs(reach(partner, along))) std::swap(partner, facing);

  // Both count toward the other corner.
  const int inward = reach(partner, along) < 0 ? -1 : 1;
  const int onward = reach(facing, across) < 0 ? -1 : 1;
  const int length = static_cast<int>(reach(partner, along)) * inward;
  const int room = static_cast<int>(reach(facing, across)) * onward - 1;
  // Both ends move, so the length changes by twice the pinch. A length of 100 allows 49, which
  // leaves 2; downward, growth ends at kMaxImageSide.
  const int pinch = std::clamp(static_cast<int>(delta.Coordinate(along)) * inward,
                               (length - kMaxImageSide + 1) / 2, (length - 1) / 2);
  const int shift =
      std::clamp(static_cast<int>(delta.Coordinate(across)) * onward, room - kMaxImageSide + 1, room);

  quad[corner].Coordinate(along) += pinch * inward;
  quad[partner].Coordinate(along) -= pinch * inward;
  for (const int moved : {corner, partner}) quad[moved].Coordinate(across) += shift * onward;
  return quad;
}

RealQuad TurnBetween(const RealQuad& quad, RealPoint from, RealPoint to, QuadDragRules rules) {
  const RealPoint centre = QuadCentre(quad);
  const double angle =
      std::atan2(to.v - centre.v, to.h - centre.h) - std::atan2(from.v - centre.v, from.h - centre.h);
  // An angle of 87 degrees is 5.8 steps, which rounds to 6 and turns by 90.
  return TurnedQuad(quad, rules.constrained ? std::floor(angle / kTurningStep + 0.5) * kTurningStep : angle);
}
