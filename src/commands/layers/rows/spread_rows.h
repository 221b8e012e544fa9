#pragma once

#include "pixels/rows/plane.h"

namespace rows {

// Each colour runs down its column, and then up, with the strength that the mask gives it. That falls by 1 a
// row, but never to 0; where it is at least the mask's, the pixel takes both. Rows are contiguous.
void SpreadAlongColumns(Plane strengths, Plane colors, LongPoint size);

}  // namespace rows
