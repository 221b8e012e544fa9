#pragma once

#include <array>
#include <span>
#include <utility>
#include <vector>

#include "core/fixed_point.h"
#include "core/geometry.h"

// A Bezier curve: its start, two control points and its end. A place on it runs from 0 to kFractionOne.
using CubicSegment = std::array<LongPoint, 4>;

// The part before the place, and the part after it.
std::pair<CubicSegment, CubicSegment> SplitCubicAt(const CubicSegment& segment, Fraction place);

// A chain is a start point and then three points for each segment. Answers the same curve, cut so that the
// coordinate only rises or only falls within a segment.
std::vector<LongPoint> SplitCurvesAtExtrema(std::span<const LongPoint> chain, Orientation coordinate);

// Of equally near places the start wins, and then the end.
Fraction NearestPointOnCurve(const CubicSegment& segment, LongPoint point);

// Drags the middle of the curve. The ends and the lines of the two handles stay; where these are nearly
// parallel, or a handle has no length, the middle can follow only roughly.
[[nodiscard]] CubicSegment ReshapeCurveAtMidpoint(const CubicSegment& segment, LongPoint delta);
