#pragma once

#include <cstdint>

#include "platform/image.h"

// Drawing uses the high byte of each component.
struct RGB16Color {
  uint16_t red = 0;
  uint16_t green = 0;
  uint16_t blue = 0;

  friend constexpr bool operator==(RGB16Color, RGB16Color) = default;
};

// From 0xRRGGBB: a colour of platform/look.h, or an opaque pixel.
constexpr RGB16Color ToRGB16Color(uint32_t rgb) {
  return {uint16_t((rgb >> 16 & 0xFF) * 257), uint16_t((rgb >> 8 & 0xFF) * 257),
          uint16_t((rgb & 0xFF) * 257)};
}

constexpr platform::Pixel ToPixel(RGB16Color color) {
  return platform::kBlackPixel | (color.red >> 8) << 16 | (color.green >> 8) << 8 | color.blue >> 8;
}

inline constexpr RGB16Color kBlackColor{0, 0, 0};
inline constexpr RGB16Color kWhiteColor{0xFFFF, 0xFFFF, 0xFFFF};

// For drawing: ports and masks turn colours into greys with it. A colour that a photo or a file gets goes
// through RGBLuminance of color_spec.h, which can differ by 1. Both must stay, since results depend on them.
constexpr uint8_t ComputeLuminance(uint8_t red, uint8_t green, uint8_t blue) {
  return uint8_t((38 * red + 76 * green + 14 * blue + 64) >> 7);
}

constexpr uint8_t ComputeLuminance(platform::Pixel pixel) {
  return ComputeLuminance(uint8_t(pixel >> 16), uint8_t(pixel >> 8), uint8_t(pixel));
}

// All components run from 0 to 65535; a hue of 65535 is a full turn from red. Greys have the hue 0.
struct HSLColor {
  uint16_t hue = 0;
  uint16_t saturation = 0;
  uint16_t lightness = 0;

  friend constexpr bool operator==(HSLColor, HSLColor) = default;
};

struct HSVColor {
  uint16_t hue = 0;
  uint16_t saturation = 0;
  uint16_t value = 0;

  friend constexpr bool operator==(HSVColor, HSVColor) = default;
};

HSLColor ConvertRGBToHSL(RGB16Color color);
RGB16Color ConvertHSLToRGB(HSLColor color);
HSVColor ConvertRGBToHSV(RGB16Color color);
RGB16Color ConvertHSVToRGB(HSVColor color);
