/*
 * Turns the place of a pixel along a line or within a circle into a step from 0 to kGradientSteps,
 * and writes what the table holds for that step. The shape supplies a function from point to step,
 * which Fill or FillDithered calls pixel by pixel. The dithered fills take their noise row by row
 * from the top, and leave the cursor moved on by the whole block.
 */
#include "pixels/rows/gradient_rows.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "pixels/rows/arithmetic.h"

namespace rows {
namespace {

constexpr int64_t kStepsSquared = kGradientSteps * kGradientSteps;

int64_t Dot(LongPoint a, LongPoint b) {
  return int64_t{a.v} * b.v + int64_t{a.h} * b.h;
}

int SquareRoot(int64_t value) {
  return static_cast<int>(std::sqrt(static_cast<double>(value)));
}

// Answers a function from a point to its step of the gradient.
auto LinearSteps(LinearGradient shape) {
  const LongPoint direction = shape.end - shape.start;
  const int64_t whole = Dot(direction, direction);
  // The divisor is cut to 16 bits.
  const int shift = std::max(0, static_cast<int>(std::bit_width(static_cast<uint64_t>(whole))) - 16);
  return [=, divisor = whole >> shift](LongPoint at) {
    const int64_t along = Dot(at - shape.start, direction);
    // Also catches a start equal to the end: along is then 0, and the division by a zero divisor
    // is not reached.
    if (along <= 0) return 0;
    if (along >= whole) return kGradientSteps;
    // Rounds to the nearest step. From {0, 1} to {0, 5}, the point {0, 2} has along 4 of 16, so (4
    // * 4096 + 8) / 16 = 1024.
    return static_cast<int>(((along * kGradientSteps >> shift) + divisor / 2) / divisor);
  };
}

// `scale` turns a squared distance inside the circle into squared steps.
auto RadialSteps(RadialGradient shape, auto scale) {
  return [=](LongPoint at) {
    const int64_t distanceSquared = Dot(at - shape.center, at - shape.center);
    // The zero radius has to be caught before scale is called, as scale may divide by it.
    if (distanceSquared > shape.radiusSquared || shape.radiusSquared == 0) return kGradientSteps;
    return SquareRoot(scale(distanceSquared));
  };
}

void Fill(Plane to, LongPoint size, auto stepAt, const GradientTable& table) {
  for (int v = 0; v < size.v; ++v) {
    for (int h = 0; h < size.h; ++h) to[{v, h}] = table[stepAt({v, h})];
  }
}

void FillDithered(Plane to, LongPoint size, auto stepAt, const GradientRamp& ramp, NoiseCursor& noise) {
  for (int v = 0; v < size.v; ++v) {
    const std::span<const uint8_t> dither = noise.TakeRow(size.h);
    // The noise decides whether the fraction carries: 0x6440 is 100.25, and a noise byte of 192 or
    // more makes it 101. 0xFFFF can carry to 256, hence the clamp.
    for (int h = 0; h < size.h; ++h) to[{v, h}] = ClampToByte((ramp[stepAt({v, h})] + dither[h]) >> 8);
  }
}

}  // namespace

void FillLinearGradient(Plane to, LongPoint size, LinearGradient shape, const GradientTable& table) {
  Fill(to, size, LinearSteps(shape), table);
}

void FillRadialGradient(Plane to, LongPoint size, RadialGradient shape, const GradientTable& table) {
  // Multiplies before dividing to keep the precision, so squared has to stay below 2^39.
  const auto scale = [&](int64_t squared) { return squared * kStepsSquared / shape.radiusSquared; };
  Fill(to, size, RadialSteps(shape, scale), table);
}

void FillLinearGradientDithered(Plane to, LongPoint size, LinearGradient shape, const GradientRamp& ramp,
                                NoiseCursor& noise) {
  FillDithered(to, size, LinearSteps(shape), ramp, noise);
}

void FillRadialGradientDithered(Plane to, LongPoint size, RadialGradient shape, const GradientRamp& ramp,
                                NoiseCursor& noise) {
  // The factor is worked out before RadialSteps can test for a zero radius, hence the lower bound
  // of 1.
  const double factor =
      double{kStepsSquared} / static_cast<double>(std::max<int64_t>(shape.radiusSquared, 1));
  const auto scale = [factor](int64_t squared) { return static_cast<int64_t>(squared * factor); };
  FillDithered(to, size, RadialSteps(shape, scale), ramp, noise);
}

}  // namespace rows
