#pragma once

#include <cstdint>

// What the colour channels of an image mean. Files store these numbers.
enum class ImageMode : int16_t {
  kBitmap = 0,
  kGreyscale = 1,
  kIndexed = 2,
  kRGB = 3,
  kCMYK = 4,
  kHSL = 5,
  kHSB = 6,
  kMultichannel = 7,
  kDuotone = 8,
  kLab = 9,
};

constexpr int ColorChannelCountForMode(ImageMode mode) {
  switch (mode) {
    case ImageMode::kBitmap:
    case ImageMode::kGreyscale:
    case ImageMode::kIndexed:
    case ImageMode::kDuotone: return 1;
    case ImageMode::kRGB:
    case ImageMode::kLab: return 3;
    case ImageMode::kCMYK: return 4;
    default: return 0;
  }
}
