#pragma once

#include <cstdint>
#include <span>

#include "pixels/rows/plane.h"

namespace rows {

// The weights are symmetric and add up to 255; the middle one falls on the pixel itself.
void Convolve(ConstPlane from, Plane to, LongPoint size, std::span<const uint8_t> weights, Orientation along);

// The mean of the box whose top left corner lies on the pixel. Flat areas keep their value as long as the box
// is no larger than 135 by 135, or a line of 16000.
void BoxMean(ConstPlane from, Plane to, LongPoint size, LongPoint box);

// These turn a blurred block into the sharpened one, and into offset + original - blurred.
void UnsharpMaskRows(ConstPlane original, Plane blurred, LongPoint size, int percent, int threshold);
void OffsetDifference(ConstPlane original, Plane blurred, LongPoint size, int offset);

}  // namespace rows
