#pragma once

#include "pixels/rows/plane.h"

// Of the square that reaches `radius` pixels to each side.
namespace rows {

void MedianSquare(ConstPlane from, Plane to, LongPoint size, int radius);
void MaximumOfSquare(ConstPlane from, Plane to, LongPoint size, int radius);
void MinimumOfSquare(ConstPlane from, Plane to, LongPoint size, int radius);

}  // namespace rows
