#pragma once

#include "commands/transform/quad.h"

// What becomes of a quadrilateral when one of its handles is dragged by `delta`, in image pixels.

struct QuadDragRules {
  // Scaling keeps the proportions; an edge that is moved slides along itself.
  bool constrained = false;
  // The opposite handle moves the other way.
  bool aboutCentre = false;
};

RealQuad ScaleFromCorner(RealQuad quad, int corner, RealPoint delta, QuadDragRules rules);
RealQuad ScaleFromEdge(RealQuad quad, int edge, RealPoint delta, QuadDragRules rules);
RealQuad MoveEdge(RealQuad quad, int edge, RealPoint delta, QuadDragRules rules);
// It stops where the quadrilateral would fold.
RealQuad DistortCorner(RealQuad quad, int corner, RealPoint delta);
// The corner's edge that runs `along` grows or shrinks at both ends. For a quadrilateral in any position: its
// corners are taken in the order in which they lie on the screen.
RealQuad DragPerspective(RealQuad quad, int corner, RealPoint delta, Orientation along);
// By the angle between two points as seen from its centre; when constrained, in steps of 15 degrees.
RealQuad TurnBetween(const RealQuad& quad, RealPoint from, RealPoint to, QuadDragRules rules);
