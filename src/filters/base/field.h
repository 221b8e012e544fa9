#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "color/adjustments/tone_tables.h"
#include "commands/preview/filter.h"

// A plane of real numbers; colours go from 0 to 1. An operation answers a field of the same area, in which a
// margin of its reach is of no use. Inside that, no result depends on the area.
class Field {
public:
  explicit Field(const LongRect& area = {})
      : area_(area), values_(size_t(area.Height()) * size_t(area.Width())) {}

  const LongRect& Area() const { return area_; }
  size_t Count() const { return values_.size(); }
  float* Data() { return values_.data(); }
  const float* Data() const { return values_.data(); }
  // These take places in the image. The first points at the area's left edge; for the others the edges
  // repeat.
  float* Row(int32_t v) { return Data() + ptrdiff_t{v - area_.top} * area_.Width(); }
  const float* Row(int32_t v) const {
    return Data() + ptrdiff_t{std::clamp(v, area_.top, area_.bottom - 1) - area_.top} * area_.Width();
  }
  float operator[](LongPoint at) const {
    return Row(at.v)[std::clamp(at.h, area_.left, area_.right - 1) - area_.left];
  }
  // Bilinear, so far from a pixel.
  float Beside(LongPoint at, float down, float right) const;

private:
  LongRect area_;
  std::vector<float> values_;
};

using Colors = std::array<Field, Block::kColors>;
using Color = std::array<float, Block::kColors>;

inline float Luminosity(const Color& color) {
  return 0.30f * color[0] + 0.59f * color[1] + 0.11f * color[2];
}

inline Color ColorAt(const Colors& colors, LongPoint at) {
  return {colors[0][at], colors[1][at], colors[2][at]};
}

inline Color ColorAt(const Block& block, LongPoint at) {
  return {*block.At(0, at).data / 255.0f, *block.At(1, at).data / 255.0f, *block.At(2, at).data / 255.0f};
}

inline Color Grey(float light) {
  return {light, light, light};
}

Color MapColor(Color color, auto function) {
  for (float& part : color) part = function(part);
  return color;
}

void ForEachPixel(const LongRect& area, auto visit) {
  for (LongPoint at = area.TopLeft(); at.v < area.bottom; ++at.v) {
    for (at.h = area.left; at.h < area.right; ++at.h) visit(at);
  }
}

// From a function of the place.

Field MakeField(const LongRect& area, auto valueAt) {
  Field field(area);
  float* value = field.Data();
  ForEachPixel(area, [&](LongPoint at) { *value++ = valueAt(at); });
  return field;
}

Colors MakeColors(const LongRect& area, auto colorAt) {
  Colors colors = {Field(area), Field(area), Field(area)};
  size_t index = 0;
  ForEachPixel(area, [&](LongPoint at) {
    const Color color = colorAt(at);
    for (size_t plane = 0; plane < color.size(); ++plane) colors[plane].Data()[index] = color[plane];
    ++index;
  });
  return colors;
}

void PaintBlock(Block& to, auto colorAt) {
  std::array<uint8_t*, Block::kColors> bytes = {to[0].data, to[1].data, to[2].data};
  ForEachPixel(to.Area(), [&](LongPoint at) {
    const Color color = colorAt(at);
    for (size_t plane = 0; plane < color.size(); ++plane) {
      *bytes[plane]++ = uint8_t(std::min(std::max(0.0f, color[plane]), 1.0f) * 255 + 0.5f);
    }
  });
}

// From the values of fields of one area.
Field MapFields(auto function, const Field& first, const auto&... others) {
  Field field(first.Area());
  for (size_t at = 0; at < field.Count(); ++at)
    field.Data()[at] = function(first.Data()[at], others.Data()[at]...);
  return field;
}

Colors MapEachField(const Colors& colors, auto function) {
  return {function(colors[0]), function(colors[1]), function(colors[2])};
}

// With `by`, the means of those squares of the image that lie wholly in the block.
Colors ColorsOf(const Block& block, int by = 1);
Field LuminosityOf(const Block& block);
Field LuminosityOf(const Colors& colors);

// Values must stay within 16 of 0.
Field BoxMean(const Field& field, int radius);
// For a step on the way to a result. Where the blur is the result, GaussianKernel
// (pixels/neighbourhood/blur.h) makes it of bytes, the same as a soft selection.
Field Blurred(const Field& field, double sigma);
int32_t BlurredReach(double sigma);
// Smooths `field` wherever `guide` varies by less than the root of `epsilon`. It reaches twice the radius.
Field GuidedFilter(const Field& guide, const Field& field, int radius, float epsilon);

// Cubic, to an area of an image that is so many times as large. It reaches 2 of the small pixels.
Field Enlarged(const Field& field, const LongRect& area, double down, double across);
inline Field Enlarged(const Field& field, const LongRect& area, double by) {
  return Enlarged(field, area, by, by);
}

// From -1 to 1, the same for the same place and seed.
float NoiseAt(LongPoint cell, uint32_t seed);
// Smooth noise with cells of so many pixels. Cells finer than a pixel fade, as they would in a reduced photo.
Field NoiseField(const LongRect& area, double cellHeight, double cellWidth, uint32_t seed);
inline Field NoiseField(const LongRect& area, double cell, uint32_t seed) {
  return NoiseField(area, cell, cell, seed);
}

// A size in the scene's pixels, which at full size is no less than `least`.
inline double PixelsOf(double size, const Scene& scene, double least = 0) {
  return std::max(size * scene.u, least / scene.reduction);
}

// By how much the painterly filters reduce the photo: they make nothing finer.
inline int PainterlyReduction(const Scene& scene) {
  return std::max(int(std::lround(scene.u / 1.5)), 1);
}
