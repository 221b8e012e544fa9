#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "pixels/rows/plane.h"

// All of these add to the counts that are there. Any steps will do.
namespace rows {

using Histogram = std::array<int64_t, 256>;

// The pixels at which the mask is above the threshold; all of them when it has no data.
struct CountedPixels {
  ConstPlane mask;
  uint8_t threshold = 0;

  void ForEach(LongPoint size, auto visit) const {
    for (LongPoint at; at.v < size.v; ++at.v) {
      for (at.h = 0; at.h < size.h; ++at.h) {
        if (!mask.data || mask[at] > threshold) visit(at);
      }
    }
  }
};

void AccumulateHistogram(ConstPlane from, LongPoint size, CountedPixels counted, Histogram& counts);
// Of three planes, or of four as that times the fourth.
void AccumulateLuminanceHistogram(std::span<const ConstPlane> from, LongPoint size, CountedPixels counted,
                                  Histogram& counts);
// `colors` are the reds, the greens and the blues.
void AccumulatePaletteLuminanceHistogram(const Histogram& indexes, const std::array<MapTable, 3>& colors,
                                         Histogram& counts);

}  // namespace rows
