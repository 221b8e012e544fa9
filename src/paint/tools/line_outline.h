#pragma once

#include <array>

#include "core/geometry.h"

// All lengths and points are in subpixels.

// A plain end is as wide as the line, and has no length.
struct LineEnd {
  int32_t width = 0;
  int32_t length = 0;
};

struct LineStyle {
  int32_t width = 0;
  LineEnd start;
  LineEnd end;
  int concavity = 0;  // how far the back of an arrowhead is hollowed, in percent of its length
};

// From the start along one side to the end, which is the sixth, and back along the other.
std::array<LongPoint, 10> OutlineOfLine(LongPoint start, LongPoint end, const LineStyle& style);
