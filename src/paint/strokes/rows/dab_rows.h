#pragma once

#include <cstdint>

#include "pixels/rows/arithmetic.h"
#include "pixels/rows/plane.h"

// Laying one dab on a block of samples. They round by dither, so that many faint dabs add up as they should.
// A colour or a limit with both steps 0 is one value.
namespace rows {

// a * b / 255, rounded up the more often the larger its fraction is.
constexpr uint8_t DitheredProduct(uint8_t a, uint8_t b, uint8_t noise) {
  return static_cast<uint8_t>(static_cast<uint16_t>(a * b + Product(a, b) + noise) >> 8);
}

struct DabBlock {
  LongPoint size;
  ConstPlane brush;
  ConstPlane noise;  // with one more column than the block
};

// The samples move toward the colour, as far as the brush says.
void LayColor(const DabBlock& dab, uint8_t color, Plane to);
void LayPlane(const DabBlock& dab, ConstPlane colors, Plane to);
// Only those that lie below it.
void RaiseToColor(const DabBlock& dab, uint8_t color, Plane to);
// The opacity goes from -255 to 255; below 0 the samples move away from the colour, and may wrap around.
void LayWithOpacity(const DabBlock& dab, ConstPlane colors, int opacity, Plane to);
// Without a brush: everywhere by the same weight.
void MixPlanes(ConstPlane from, ConstPlane noise, Plane to, LongPoint size, uint8_t weight);

// All or nothing, where the brush reaches the threshold.
void ThresholdFill(const DabBlock& dab, uint8_t threshold, uint8_t value, Plane to);
void ThresholdRaise(const DabBlock& dab, uint8_t threshold, uint8_t value, Plane to);
void ThresholdBits(const DabBlock& dab, uint8_t threshold, bool set, BitPlane to);

// A weaker brush.
void ScaleBrush(const DabBlock& dab, uint8_t opacity, Plane to);

// These add the dab to what a stroke covers. `share` gets the part that the dab has in the result.
void BuildUp(const DabBlock& dab, Plane coverage, Plane share);
// The coverage approaches the limit, and stays where it is above it.
void BuildUpToLimits(const DabBlock& dab, ConstPlane limits, Plane coverage, Plane share);
// The same, much faster.
void BuildUpToLimit(const DabBlock& dab, uint8_t limit, Plane coverage);

}  // namespace rows
