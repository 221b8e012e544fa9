/*
 * Smooths grain and colour specks separately. Each pixel is split into its light and the amounts
 * by which red and blue differ from it. The light is smoothed narrowly by the first slider's value
 * and the differences widely by the second's, both guided by the untouched light, before they are
 * added up again.
 */
#include "codes/filters.h"
#include "filters/base/field.h"

namespace {

// A slider at 40 gives 6 / 255, one at 100 gives 15 / 255.
float NoiseOf(double amount) {
  return float(0.15 * amount / 255);
}

Field Denoised(const Field& light, const Field& field, int radius, double amount) {
  const float noise = NoiseOf(amount);
  return amount == 0 || radius == 0 ? field : GuidedFilter(light, field, radius, noise * noise);
}

// Where two colours are equally light, nothing keeps them from running into each other. So what this takes
// away comes back wherever it is more than noise, on the mean of `fine` pixels around.
Field DenoisedTint(const Field& light, const Field& tint, int wide, int fine, double amount) {
  // Without noise, both limits of the SmoothStep below would be 0.
  if (amount == 0) return tint;
  const Field calm = Denoised(light, tint, wide, amount);
  const Field lost = BoxMean(MapFields(std::minus(), tint, calm), fine);
  return MapFields(
      [noise = NoiseOf(amount)](float even, float off) {
        // At an amount of 60 the noise is 9 / 255: a loss up to that is dropped, and one of 18 /
        // 255 or more comes back whole.
        return even + off * SmoothStep(noise, 2 * noise, std::abs(off));
      },
      calm, lost);
}

Effect PlanReduceNoise(const Values& values, const Scene& scene) {
  const int fine = int(std::lround(PixelsOf(0.7, scene, 1))), wide = int(std::lround(PixelsOf(3, scene, 2)));
  const auto run = [=](const Block& from, Block& to) {
    const Colors colors = ColorsOf(from);
    const Field light = LuminosityOf(colors), calm = Denoised(light, light, fine, values[0]);
    const auto tint = [&](const Field& color) {
      return DenoisedTint(light, MapFields(std::minus(), color, light), wide, fine, values[1]);
    };
    const Field red = tint(colors[0]), blue = tint(colors[2]);
    PaintBlock(to, [&](LongPoint at) {
      // Green makes up for the tints so that the light stays at `calm`: a red tint of 0.1 alone
      // lowers green by 0.03 / 0.59, about 0.05.
      return Color{calm[at] + red[at], calm[at] - (0.30f * red[at] + 0.11f * blue[at]) / 0.59f,
                   calm[at] + blue[at]};
    });
  };
  // The guided filter averages twice over `wide`, and the mean of what was lost adds `fine`.
  return {run, Reaching(2 * wide + fine)};
}

}  // namespace

extern const Filter kReduceNoiseFilter = {.command = kCmdReduceNoiseFilter,
                                          .parameters = {{kTextGrainLabel, Unit::kNumber, 0, 100, 40},
                                                         {kTextColorSpecksLabel, Unit::kNumber, 0, 100, 60}},
                                          .plan = PlanReduceNoise,
                                          .showsDetail = true};
