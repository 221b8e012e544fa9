/*
 * Blends pixels whose new channels each depend on all the old ones. ChangeColors visits the pixels
 * with coverage, gathers each colour as ints, applies a function and clamps the result back to
 * bytes; MixColors builds on it for formulas that need a source and are then weighted by coverage.
 * RGB colours are shifted and scaled around their luminosity, Lab chroma around its neutral 128.
 */
#include "pixels/rows/color_blend_rows.h"

#include <algorithm>
#include <cstdlib>

#include "pixels/rows/arithmetic.h"
#include "pixels/rows/sample_loop.h"
#include "pixels/rows/tone_tables.h"

namespace rows {
namespace {

// On the way, values may leave 0 to 255.
using RGB = std::array<int, 3>;
using Chroma = std::array<int, 2>;

int LuminosityOf(const RGB& color) {
  return Luminosity(color[0], color[1], color[2]);
}

// Pulls the colour toward the gray of that luminosity until it fits.
RGB ClipToLuminosity(RGB color, int gray) {
  // Scales the distances from gray so that the least becomes 0. With gray 100, a least of -50
  // becomes 100 - 150 * 100 / 150 = 0, and 250 becomes 200. As gray is not negative, the divisor
  // can't be 0.
  if (const int least = std::ranges::min(color); least < 0) {
    for (int& value : color) value = gray + (value - gray) * gray / (gray - least);
  }
  // Looks at the values as already scaled above. With gray 150, a most of 360 becomes 150 + 210 *
  // 105 / 210 = 255.
  if (const int most = std::ranges::max(color); most > 255) {
    for (int& value : color) value = gray + (value - gray) * (255 - gray) / (most - gray);
  }
  return color;
}

RGB WithLuminosityOf(RGB color, const RGB& model) {
  const int wanted = LuminosityOf(model);
  const int shift = wanted - LuminosityOf(color);
  // The same shift for all channels keeps their differences, and so hue and chroma, until
  // clipping.
  for (int& value : color) value += shift;
  return ClipToLuminosity(color, wanted);
}

// The darkest colour of that hue and chroma.
RGB WithChromaOf(RGB color, const RGB& model) {
  const auto [least, most] = std::ranges::minmax(color);
  const int chroma = std::ranges::max(model) - std::ranges::min(model);
  // Stretches the range to start at 0 and end at the model's chroma: 50, 100, 150 with chroma 60
  // become 0, 30, 60. A gray has no range to divide by and becomes black.
  for (int& value : color) value = most == least ? 0 : (value - least) * chroma / (most - least);
  return color;
}

// Adds `gains` without their own luminosity.
RGB Raised(RGB color, const RGB& gains) {
  for (int i = 0; i < 3; ++i) color[i] += gains[i] - LuminosityOf(gains);
  return color;
}

RGB Desaturated(const RGB& color, uint8_t amount) {
  RGB gains;
  // The smaller a channel, the more it gains, up to half its distance from the largest, which
  // draws the channels together.
  for (int i = 0; i < 3; ++i) gains[i] = Product(std::ranges::max(color) - color[i], amount) >> 1;
  return Raised(color, gains);
}

RGB Saturated(const RGB& color, uint8_t amount) {
  RGB gains;
  // The larger a channel, the more it gains, which spreads the channels and can push them out of
  // range, hence the clipping to the old luminosity.
  for (int i = 0; i < 3; ++i) gains[i] = Product(color[i] - std::ranges::min(color), amount);
  return ClipToLuminosity(Raised(color, gains), LuminosityOf(color));
}

int Reach(const Chroma& color) {
  return std::max(std::abs(color[0] - 128), std::abs(color[1] - 128));
}

Chroma WithReachOf(Chroma color, const Chroma& model) {
  const int reach = Reach(color);
  // Scales both distances from 128 alike, which keeps the hue. With reach 20 and a model's reach
  // of 40, 148 and 118 become 168 and 108. Neutral colours have no hue to extend and stay at 128.
  for (int& value : color) value = reach == 0 ? 128 : ClampToByte(128 + Reach(model) * (value - 128) / reach);
  return color;
}

Chroma Saturated(Chroma color, uint8_t amount) {
  // The fraction room / distance by which a value's distance from 128 must shrink to fit a byte; 1
  // / 1 when it fits.
  struct Ratio {
    int room = 1;
    int distance = 1;
  } shrink;
  for (int& value : color) {
    const int gain = Product(std::abs(value - 128), amount);
    value += value < 128 ? -gain : gain;
    const Ratio own = value > 255 ? Ratio{127, value - 128} : value < 0 ? Ratio{128, 128 - value} : Ratio{};
    // Compares the fractions by cross-multiplying and keeps the smaller, so that one factor fits
    // both values.
    if (own.room * shrink.distance <= shrink.room * own.distance) shrink = own;
  }
  for (int& value : color) {
    // Shrinking both by the same factor, rounded, keeps the hue. If they grew to 300 and 178, the
    // factor is 127 / 172 and they become 255 and 165.
    const int distance = (std::abs(value - 128) * shrink.room + shrink.distance / 2) / shrink.distance;
    value = value <= 128 ? 128 - distance : 128 + distance;
  }
  return color;
}

template <typename Planes>
auto ColorAt(const Planes& planes, LongPoint at) {
  std::array<int, std::tuple_size_v<Planes>> color;
  for (size_t i = 0; i < color.size(); ++i) color[i] = planes[i][at];
  return color;
}

// change(colour, coverage, position) gives the new colour.
template <size_t kCount, typename Change>
void ChangeColors(const std::array<Plane, kCount>& to, ConstPlane mask, LongPoint size, Change change) {
  mask = MaskOrFull(mask);
  for (LongPoint at; at.v < size.v; ++at.v) {
    for (at.h = 0; at.h < size.h; ++at.h) {
      if (mask[at] == 0) continue;
      // Reads all channels before any is written, since each new one depends on all the old ones.
      const auto color = change(ColorAt(to, at), mask[at], at);
      for (size_t i = 0; i < kCount; ++i) to[i][at] = ClampToByte(color[i]);
    }
  }
}

// mix(source, destination) gives the colour at full coverage.
template <size_t kCount, typename Mix>
void MixColors(const std::array<ConstPlane, kCount>& from, const std::array<Plane, kCount>& to,
               ConstPlane mask, LongPoint size, Mix mix) {
  ChangeColors(to, mask, size, [&](std::array<int, kCount> color, uint8_t coverage, LongPoint at) {
    const auto target = mix(ColorAt(from, at), color);
    for (size_t i = 0; i < kCount; ++i) color[i] = Approach(color[i], target[i], coverage);
    return color;
  });
}

}  // namespace

void BlendRGB(ColorBlend blend, const std::array<ConstPlane, 3>& from, const std::array<Plane, 3>& to,
              ConstPlane mask, LongPoint size) {
  const auto mix = [&](auto formula) { MixColors(from, to, mask, size, formula); };
  switch (blend) {
    case ColorBlend::kHue: return mix([](RGB s, RGB d) { return WithLuminosityOf(WithChromaOf(s, d), d); });
    case ColorBlend::kSaturation:
      return mix([](RGB s, RGB d) { return WithLuminosityOf(WithChromaOf(d, s), d); });
    case ColorBlend::kColor: return mix([](RGB s, RGB d) { return WithLuminosityOf(s, d); });
    case ColorBlend::kLuminosity: return mix([](RGB s, RGB d) { return WithLuminosityOf(d, s); });
    case ColorBlend::kDesaturate:
      // Here the mask is the strength of the effect itself, not a weight between old and new
      // colour.
      return ChangeColors(to, mask, size, [](RGB d, uint8_t m, LongPoint) { return Desaturated(d, m); });
    case ColorBlend::kSaturate:
      return ChangeColors(to, mask, size, [](RGB d, uint8_t m, LongPoint) { return Saturated(d, m); });
  }
}

void BlendLabChroma(ColorBlend blend, const std::array<ConstPlane, 2>& from, const std::array<Plane, 2>& to,
                    ConstPlane mask, LongPoint size) {
  // Any other mode leaves both planes as they are.
  if (blend == ColorBlend::kHue) {
    MixColors(from, to, mask, size, [](Chroma s, Chroma d) { return WithReachOf(s, d); });
  } else if (blend == ColorBlend::kSaturation) {
    MixColors(from, to, mask, size, [](Chroma s, Chroma d) { return WithReachOf(d, s); });
  } else if (blend == ColorBlend::kSaturate) {
    ChangeColors(to, mask, size, [](Chroma d, uint8_t m, LongPoint) { return Saturated(d, m); });
  }
}

}  // namespace rows
