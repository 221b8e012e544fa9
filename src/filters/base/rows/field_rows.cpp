/*
 * Does the inner loops for fields of floats: weighted sums, transposing, running box means and
 * reduction of bytes to means. BoxMeanDown works down the columns only, so a mean across needs a
 * transposed field.
 */
#include "filters/base/rows/field_rows.h"

#include <algorithm>
#include <vector>

namespace rows {
namespace {

// To a multiple of 2 to the -36th. Sums of these are exact, so a running sum does not depend on where it
// began.
inline double OnGrid(float value) {
  // Near 98304 doubles lie 2 to the -36th apart, so the addition rounds and the subtraction is
  // exact. Folding the two away would lose the rounding.
  constexpr double kShift = 0x1.8p16;
  return value + kShift - kShift;
}

}  // namespace

ROW_ROUTINE void AddWeighted(const float* from, float weight, float* to, int count) {
  for (int i = 0; i < count; ++i) to[i] += weight * from[i];
}

ROW_ROUTINE void TransposeReals(const float* from, float* to, LongPoint size) {
  constexpr int kBand = 16;
  // In bands, each column fills 16 neighbouring floats of the output before the next is read.
  for (int top = 0; top < size.v; top += kBand) {
    for (ptrdiff_t h = 0; h < size.h; ++h) {
      for (ptrdiff_t v = top; v < std::min(top + kBand, size.v); ++v)
        to[h * size.v + v] = from[v * size.h + h];
    }
  }
}

ROW_ROUTINE void BoxMeanDown(const float* from, float* to, LongPoint size, int radius) {
  const auto row = [=](int v) { return from + ptrdiff_t{std::clamp(v, 0, size.v - 1)} * size.h; };
  std::vector<double> sums(size_t(size.h));
  // Starts with the window of row -1. With a radius of 1 that is rows -2 to 0; at row 0 the loop
  // below adds row 1 and drops row -2.
  for (int v = -radius - 1; v < radius; ++v) {
    const float* coming = row(v);
    for (int h = 0; h < size.h; ++h) sums[h] += OnGrid(coming[h]);
  }
  const double share = 1.0 / (2 * radius + 1);
  for (int v = 0; v < size.v; ++v, to += size.h) {
    const float *coming = row(v + radius), *going = row(v - radius - 1);
    for (int h = 0; h < size.h; ++h) {
      sums[h] += OnGrid(coming[h]) - OnGrid(going[h]);
      to[h] = float(sums[h] * share);
    }
  }
}

ROW_ROUTINE void MeansOfSquares(ConstPlane from, float* to, LongPoint size, int side) {
  // For a side of 2, samples 0, 0, 255 and 255 add up to 510, and 510 / 1020 is 0.5.
  const float share = 1 / (255.0f * float(side * side));
  std::vector<int32_t> sums(size_t(size.h * side));
  for (int v = 0; v < size.v; ++v, to += size.h) {
    std::ranges::fill(sums, 0);
    for (int line = 0; line < side; ++line) {
      const uint8_t* samples = from.Row(v * side + line);
      for (size_t h = 0; h < sums.size(); ++h) sums[h] += samples[h];
    }
    for (int h = 0; h < size.h; ++h) {
      int32_t sum = 0;
      for (int column = 0; column < side; ++column) sum += sums[h * side + column];
      to[h] = float(sum) * share;
    }
  }
}

}  // namespace rows
