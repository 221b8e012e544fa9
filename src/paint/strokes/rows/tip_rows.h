#pragma once

#include <cstdint>

#include "pixels/rows/plane.h"

// Making the tip of a brush: how much of each pixel one dab covers. `size` is {rows, columns}, and `noise`
// has a random byte for every sample.
namespace rows {

enum class TipEdge { kBell, kRamp };

// An ellipse whose middle lies at the block's top left.
struct TipGeometry {
  LongPoint phase;      // so many quarter pixels inside the block: 0 its corner, 2 the first pixel's middle
  int32_t radiusA = 1;  // in quarter pixels
  int32_t radiusB = 1;
  int32_t cosine = 16384;  // of its angle; 16384 is one
  int32_t sine = 0;
  TipEdge edge = TipEdge::kBell;
  uint16_t softness = 65535;  // the share of the radius over which it falls off; not 0
};

void ComputeTip(const TipGeometry& tip, ConstPlane noise, Plane to, LongPoint size);

// Moves the samples to the left by 1 to 3 quarters of a pixel; with transposed planes, up. It reads one
// column more than it writes. Any other phase does nothing.
void ShiftByQuarters(ConstPlane from, ConstPlane noise, Plane to, LongPoint size, int phase);

// Scales by `scale` 255ths around `centre`, which is in quarter pixels. `between` is room for the first pass.
void ScaleTip(ConstPlane from, Plane between, Plane to, LongPoint size, LongPoint centre, int scale);

// Takes so much off every sample, down to 0.
void LowerTip(ConstPlane from, Plane to, LongPoint size, uint8_t threshold);

}  // namespace rows
