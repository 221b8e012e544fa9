#pragma once

#include <array>
#include <cstdint>

#include "pixels/rows/noise.h"
#include "pixels/rows/plane.h"

// Points count from the block's top left corner, and may lie outside it.
namespace rows {

// From the start of the gradient to its end. The ramp has 8 more bits of fraction, for dithering.
inline constexpr int kGradientSteps = 4096;
using GradientTable = std::array<uint8_t, kGradientSteps + 1>;
using GradientRamp = std::array<uint16_t, kGradientSteps + 1>;

struct LinearGradient {
  LongPoint start;
  LongPoint end;
};

struct RadialGradient {
  LongPoint center;
  int64_t radiusSquared = 0;
};

void FillLinearGradient(Plane to, LongPoint size, LinearGradient shape, const GradientTable& table);
void FillRadialGradient(Plane to, LongPoint size, RadialGradient shape, const GradientTable& table);
void FillLinearGradientDithered(Plane to, LongPoint size, LinearGradient shape, const GradientRamp& ramp,
                                NoiseCursor& noise);
void FillRadialGradientDithered(Plane to, LongPoint size, RadialGradient shape, const GradientRamp& ramp,
                                NoiseCursor& noise);

}  // namespace rows
