#include "graphics/colors/color.h"

#include <algorithm>

#include "core/fixed_point.h"

namespace {

constexpr int32_t kFullComponent = 0xFFFF;
constexpr int32_t kHalf = 0x8000;

struct Range {
  int32_t low;
  int32_t high;

  int32_t Spread() const { return high - low; }
};

Range RangeOf(RGB16Color color) {
  const auto [low, high] = std::minmax({color.red, color.green, color.blue});
  return {low, high};
}

// From 0 up to 6; the colour must not be grey.
double HueInSixths(RGB16Color color, Range range) {
  const double spread = range.Spread();
  const double sixths = color.red == range.high     ? (color.green - color.blue) / spread
                        : color.green == range.high ? 2 + (color.blue - color.red) / spread
                                                    : 4 + (color.red - color.green) / spread;
  return sixths < 0 ? sixths + 6 : sixths;
}

uint16_t HueToComponent(Range range, float sixths) {
  if (sixths > 6) sixths -= 6;
  if (sixths < 0) sixths += 6;
  const float share = sixths < 1 ? sixths : sixths < 3 ? 1 : sixths < 4 ? 4 - sixths : 0;
  return uint16_t(float(range.low) + float(range.Spread()) * share);
}

}  // namespace

HSLColor ConvertRGBToHSL(RGB16Color color) {
  const Range range = RangeOf(color);
  const auto lightness = uint16_t(range.high / 2 + range.low / 2);
  if (range.Spread() == 0) return {0, 0, lightness};

  const int32_t sum = range.high + range.low;
  const double saturation = double(range.Spread()) / (lightness <= kHalf ? sum : 2 * kFullComponent - sum);
  return {uint16_t(HueInSixths(color, range) * (1.0F / 6) * kFullComponent),
          uint16_t(saturation * kFullComponent), lightness};
}

RGB16Color ConvertHSLToRGB(HSLColor color) {
  const int32_t lightness = color.lightness;
  const auto product = int32_t(int64_t{color.saturation} * lightness / kFullComponent);
  const int32_t high = std::min(
      lightness <= kHalf ? lightness + product : lightness + color.saturation - product, kFullComponent);
  const Range range{2 * lightness - high, high};
  const float sixths = float(color.hue) / kFullComponent * 6;
  return {HueToComponent(range, sixths + 2), HueToComponent(range, sixths),
          HueToComponent(range, sixths - 2)};
}

HSVColor ConvertRGBToHSV(RGB16Color color) {
  const Range range = RangeOf(color);
  const auto value = uint16_t(range.high);
  if (range.Spread() == 0) return {0, 0, value};
  return {uint16_t(HueInSixths(color, range) * (1.0 / 6) * kFullComponent),
          uint16_t(double(range.Spread()) / range.high * kFullComponent), value};
}

RGB16Color ConvertHSVToRGB(HSVColor color) {
  const uint16_t value = color.value;
  if (color.saturation == 0) return {value, value, value};

  const auto lessenedBy = [&](Fixed share) { return uint16_t(MultiplyFixed(value, kFixedOne - share)); };
  const Fixed sixths = color.hue * 6;
  const Fixed fraction = sixths % kFixedOne;
  const uint16_t low = lessenedBy(color.saturation);
  const uint16_t falling = lessenedBy(MultiplyFixed(color.saturation, fraction));
  const uint16_t rising = lessenedBy(MultiplyFixed(color.saturation, kFixedOne - fraction));
  switch (FixedToInt(sixths)) {
    case 0: return {value, rising, low};
    case 1: return {falling, value, low};
    case 2: return {low, value, rising};
    case 3: return {low, falling, value};
    case 4: return {rising, low, value};
    default: return {value, low, falling};
  }
}
