#pragma once

#include <span>
#include <vector>

#include "foundation/geometry/cubic_curves.h"

struct FittedCurve {
  CubicSegment curve;
  // Whether it goes on in the direction of the curve before it, and of the one after it.
  bool startsSmoothly = false;
  bool endsSmoothly = false;
};

// Curves that pass all points of a closed outline, whose last point is its first, nearer than the tolerance.
// They come in the outline's order. For the main thread: Escape cancels.
std::vector<FittedCurve> FitCurvesToOutline(std::span<const LongPoint> outline, Fixed tolerance);
