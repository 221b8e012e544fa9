#pragma once

#include <array>
#include <optional>

#include "pixels/transform/flip.h"
#include "pixels/transform/perspective.h"

// Where the top left, top right, bottom right and bottom left corners of a rectangle have got to. They keep
// their numbers when it is turned or mirrored. Edge i leads from corner i to the next.
using RealQuad = std::array<RealPoint, 4>;

constexpr int CornerAfter(int corner, int steps = 1) {
  return (corner + steps) % 4;
}

RealQuad QuadFromRect(const LongRect& rect);
RealQuad ToRealQuad(const Quad& quad);
// Halves go up on either side of zero, so a side of whole pixels keeps its length.
Quad RoundQuad(const RealQuad& quad);
// The corners lie on its edges.
LongRect QuadBounds(const Quad& quad);
RealPoint QuadCentre(const RealQuad& quad);
// Its height and its width, each along the longer of two sides.
RealPoint LongerSides(const Quad& quad);
// Its top and left edges belong to it.
bool QuadContains(const RealQuad& quad, RealPoint point);
bool IsQuadMirrored(const RealQuad& quad);
// Every corner bends the same way: pixels can be mapped onto it.
bool IsQuadConvex(const Quad& quad);
// No image could hold it.
bool IsQuadTooLarge(const RealQuad& quad);
// An image can have pixels on it.
bool CanQuadHoldPixels(const RealQuad& quad);

RealQuad MovedQuad(RealQuad quad, RealPoint offset);
// Where it goes when `rect` goes to the corners. Nothing if it reaches beyond the horizon.
std::optional<RealQuad> QuadTakenAlong(RealQuad quad, const LongRect& rect, const RealQuad& corners);
// Within its bounds; `transpose` is ignored.
RealQuad FlippedQuad(RealQuad quad, Flips flips);
// About its centre, clockwise.
RealQuad TurnedQuad(RealQuad quad, double radians);
