#pragma once

#include <array>

#include "pixels/rows/plane.h"

// Loops over real numbers, whose rows lie without gaps. `size` is {rows, columns}.
namespace rows {

void AddWeighted(const float* from, float weight, float* to, int count);
// `size` is that of `from`.
void TransposeReals(const float* from, float* to, LongPoint size);
// Over `radius` rows above and below; the first and the last repeat.
void BoxMeanDown(const float* from, float* to, LongPoint size, int radius);
// From 0 to 1. `size` is that of `to`.
void MeansOfSquares(ConstPlane from, float* to, LongPoint size, int side);

// Of the four samples around a place that lies so far past the second.
inline std::array<float, 4> CubicWeights(float t) {
  return {((2 - t) * t - 1) * t / 2, ((3 * t - 5) * t * t + 2) / 2, ((4 - 3 * t) * t + 1) * t / 2,
          (t - 1) * t * t / 2};
}

}  // namespace rows
