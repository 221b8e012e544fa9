#pragma once

#include "pixels/rows/plane.h"

// `size` is {rows, columns}; the samples of a row lie side by side.
namespace rows {

// Stops at 0.
void SubtractMask(Plane mask, ConstPlane other, LongPoint size);
// Nothing of the mask stays above what `other` leaves free.
void LimitToInverse(Plane mask, ConstPlane other, LongPoint size);
// Lets every sample shine up and down its column, losing `decrement` with each row.
void SpreadRampAlongColumns(Plane mask, LongPoint size, uint8_t decrement);

}  // namespace rows
