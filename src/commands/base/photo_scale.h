#pragma once

#include <algorithm>
#include <cmath>

#include "core/geometry.h"
#include "pixels/image_limits.h"

inline constexpr int kLargestPhotoScale = kMaxImageSide / 1000;

// How many pixels of a photo look like one of a photo of one megapixel. Limits in pixels grow by it.
inline int PhotoScale(LongPoint size) {
  return std::max(1, static_cast<int>(std::lround(std::sqrt(double(size.v) * size.h) / 1000)));
}
