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

// By how much letters grow with the photo, whose size is given in a unit of so many pixels. A large photo at
// a low resolution is many inches wide.
inline double LetteringScale(LongPoint photo, double pixelsPerUnit) {
  const int scale = PhotoScale(photo);
  return scale > 1 ? std::max(1.0, scale / pixelsPerUnit) : 1;
}
