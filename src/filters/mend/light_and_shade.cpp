/*
 * Lifts shadows and holds back highlights by how well lit the surroundings of a pixel are. The
 * plan works out this lighting once, from the scene's small sample, and shares it with the effect.
 * For each pixel the effect looks up the lighting, finds a new brightness and lets Relit carry the
 * gain over to the colour. The suggested strength of the shadows comes from the same sample.
 */
#include "codes/filters.h"
#include "color/adjustments/tone_tables.h"
#include "filters/base/field.h"

namespace {

// Between luminosity and the strongest channel, so that a deep blue sky is no shadow.
float BrightnessOf(const Color& color) {
  return (Luminosity(color) + std::ranges::max(color)) / 2;
}

Field BrightnessOf(const Block& block) {
  return MakeField(block.Area(), [&](LongPoint at) { return BrightnessOf(ColorAt(block, at)); });
}

// How well lit a pixel's surroundings are: slope x its brightness + offset. That follows strong edges, so
// they get no halo.
struct Lighting {
  // Where the surroundings are even, the share is near 0 and the mean counts; at a strong edge it
  // nears 1 and the pixel's own brightness counts. Half 0.16 and half 0.86 give a variance of
  // 0.1225 and a share of 0.96.
  explicit Lighting(const Field& brightness) {
    const LongPoint size = brightness.Area().Size();
    const int radius = std::max(int(std::lround(0.03 * std::max(size.v, size.h))), 1);
    const Field mean = BoxMean(brightness, radius);
    const Field share = MapFields(
        [](float square, float m) {
          // Rounding could push it slightly below 0.
          const float variance = std::max(square - m * m, 0.0f);
          return variance / (variance + 0.005f);
        },
        BoxMean(MapFields(std::multiplies(), brightness, brightness), radius), mean);
    slope = BoxMean(share, radius);
    offset = BoxMean(MapFields([](float m, float p) { return m * (1 - p); }, mean, share), radius);
  }

  Field slope, offset;
};

// The colour grows a little less than the light, and gives way where a channel would clip.
Color Relit(const Color& color, float gain) {
  // `peak` is how far the strongest channel stands above the luminosity; in a grey it is 0 and
  // needs no limit.
  const float before = Luminosity(color), after = before * gain, peak = std::ranges::max(color) - before;
  float colorGain = gain > 1 ? std::pow(gain, 0.8f) : gain;
  // Brings the strongest channel to 1: with a luminosity of 0.4, a peak of 0.2 and a gain of 2,
  // the colour's gain falls from 1.74 to 1.
  if (peak > 0 && after + peak * colorGain > 1) colorGain = std::max(1 - after, 0.0f) / peak;
  return MapColor(color, [=](float part) { return after + (part - before) * colorGain; });
}

Effect PlanLightAndShade(const Values& values, const Scene& scene) {
  const SceneSample& sample = scene.sample();
  // Shared, so that copies of the effect don't copy the fields.
  const auto lighting = std::make_shared<const Lighting>(BrightnessOf(sample.pixels));
  const float scale = float(scene.reduction) / float(sample.reduction);
  const double shadows = 3.5 * values.Fraction(0), highlights = 2.5 * values.Fraction(1);
  return {[=](const Block& from, Block& to) {
    PaintBlock(to, [&](LongPoint at) {
      const Color color = ColorAt(from, at);
      // Matches pixel centres between the two sizes: at a scale of 0.25, pixel 10 falls on 10.5 *
      // 0.25 - 0.5 = 2.125.
      const float v = (float(at.v) + 0.5f) * scale - 0.5f, h = (float(at.h) + 0.5f) * scale - 0.5f;
      const double brightness = BrightnessOf(color);
      const double base = lighting->slope.Beside({}, v, h) * brightness + lighting->offset.Beside({}, v, h);
      // Shade fades out at a base of 0.8 and glare sets in at 0.55. Their squares below make both
      // start softly.
      const double shade = std::clamp(1 - base / 0.8, 0.0, 1.0);
      const double glare = std::clamp((base - 0.55) / 0.45, 0.0, 1.0);
      const double lifted = Lift(brightness, 1 + shadows * shade * shade);
      // Darkens the highlights by lifting their negative.
      const double held = 1 - Lift(1 - lifted, 1 + highlights * glare * glare);
      // The small addends keep black from dividing by 0.
      return Relit(color, float((held + 1e-4) / (brightness + 1e-4)));
    });
  }};
}

// The more of the photo lies in shade, the more it is lifted.
void SuggestShadows(Values& values, const Scene& scene) {
  const Block& sample = scene.sample().pixels;
  double all = 0, shaded = 0;
  ForEachPixel(sample.Area(), [&](LongPoint at) {
    const float brightness = BrightnessOf(ColorAt(sample, at));
    // The plane after the colours is the weight, so that transparent pixels count less.
    const uint8_t weight = *sample.At(Block::kColors, at).data;
    all += weight;
    // What is nearly black counts as part of the photo but not as shade.
    if (brightness > 0.03f && brightness < 0.33f) shaded += weight;
  });
  // Gives 10 up to a shaded quarter and 70 from three fifths on. The divisor of at least 1 serves
  // a sample without any weight.
  values.numbers[0] = std::round(10 + 60 * SmoothStep(0.25, 0.6, shaded / std::max(all, 1.0)));
}

}  // namespace

extern const Filter kLightAndShadeFilter = {.command = kCmdLightAndShadeFilter,
                                            .parameters = {{kTextShadowsLabel, Unit::kNumber, 0, 100, 40},
                                                           {kTextHighlightsLabel, Unit::kNumber, 0, 100, 20}},
                                            .plan = PlanLightAndShade,
                                            .suggest = SuggestShadows};
