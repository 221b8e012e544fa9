/*
 * Turns a reduced copy of the photo into washes of colour and then lets pigment darken them.
 * Washes flattens the photo, shifts its borders and draws the tones together into steps. PigmentOf
 * finds the rims of those same washes, so it must run on them and not on the photo. Both results
 * are enlarged, and paper grain is added at full size to stay fine.
 */
#include "codes/filters.h"
#include "filters/artistic/flatten.h"

namespace {

constexpr double kWashWobble = 1.5;
constexpr double kWashRim = 0.7;
constexpr float kShareOfDetail = 0.8f;

// A fine brush goes over what a broad one has painted away, such as the eyes of a small face.
Colors Brushed(const Colors& photo, double brush) {
  Colors fine = Flatten(photo, FlattenRadius(brush / 2));
  // The broad pass works on the fine one, not on the photo, so the reaches of the two add up.
  const Colors broad = Flatten(fine, FlattenRadius(brush));
  for (size_t plane = 0; plane < fine.size(); ++plane) {
    fine[plane] = MapFields([](float detail, float wash) { return wash + kShareOfDetail * (detail - wash); },
                            fine[plane], broad[plane]);
  }
  return fine;
}

// Light, even patches with unsteady borders, in a few steps of tone.
Colors Washes(const Colors& photo, double u, double brush) {
  const Colors flat = Brushed(photo, brush);
  const LongRect area = flat[0].Area();
  // All planes share one shift, or the colours would part at the borders. Each noise has its own
  // seed to keep the patterns independent.
  const Field down = NoiseField(area, 7 * u, 2), across = NoiseField(area, 7 * u, 3),
              jitter = NoiseField(area, 25 * u, 7);
  const auto wobble = float(kWashWobble * u);
  return MakeColors(area, [&](LongPoint at) {
    Color color;
    for (size_t plane = 0; plane < color.size(); ++plane) {
      // Lightens the darks: 0 becomes 0.08, 0.25 about 0.45, and 1 stays 1. The power of a
      // negative number would be undefined, hence the limit at zero.
      color[plane] =
          0.08f +
          0.92f *
              std::pow(std::max(flat[plane].Beside(at, wobble * down[at], wobble * across[at]), 0.0f), 0.65f);
    }
    const float tone = 7 * Luminosity(color) + 0.25f * jitter[at], step = std::floor(tone);
    // Moves the tone 60 percent of the way to the nearest whole step: 3.3 is drawn to 3 and 3.7 to
    // 4. Between fractions 0.4 and 0.6 the target slides over, so there is no hard jump. The
    // jitter keeps the borders from following the brightness exactly.
    const float toStep = 0.6f * (step + SmoothStep(0.4f, 0.6f, tone - step) - tone) / 7;
    return MapColor(Saturated(color, 1.25f),
                    [=](float part) { return std::clamp(part + toStep, 0.0f, 1.0f); });
  });
}

// Pigment gathers at the rims of the washes, and in clouds.
Field PigmentOf(const Colors& washes, double u, float edges) {
  const Field light = Blurred(LuminosityOf(washes), kWashRim * u);
  const Field clouds = NoiseField(light.Area(), 60 * u, 4), spots = NoiseField(light.Area(), 15 * u, 5);
  return MakeField(light.Area(), [&](LongPoint at) {
    const float rim =
        std::min(30 * float(u) * std::hypot(SlopeDown(light, at), SlopeAcross(light, at)), 1.0f);
    return 1.4f * edges * rim + 0.25f * clouds[at] + 0.12f * spots[at];
  });
}

Effect PlanWatercolor(const Values& values, const Scene& scene) {
  const int by = PainterlyReduction(scene);
  const double u = PixelsOf(1, scene, 0.5) / by, brush = values[0] * u;
  const int32_t reach = FlattenReach(FlattenRadius(brush)) + FlattenReach(FlattenRadius(brush / 2)) +
                        int32_t(2 * kWashWobble * u) + BlurredReach(kWashRim * u) + 6;
  const auto run = [=, edges = float(values.Fraction(1))](const Block& from, Block& to) {
    const auto enlarged = [&](const Field& field) { return Enlarged(field, to.Area(), by); };
    const Colors small = Washes(ColorsOf(from, by), u, brush), washes = MapEachField(small, enlarged);
    const Field pigment = enlarged(PigmentOf(small, u, edges)),
                paper = NoiseField(to.Area(), 1.6 * u * by, 6);
    PaintBlock(to, [&](LongPoint at) {
      const float density = pigment[at] + 0.15f * paper[at];
      // Black and white stay as they are, and middle tones change most: 0.5 at a density of 0.4
      // becomes 0.4. A negative density lightens.
      return MapColor(ColorAt(washes, at), [=](float part) { return part - (part - part * part) * density; });
    });
  };
  return {run, Reaching(reach * by)};
}

}  // namespace

extern const Filter kWatercolorFilter = {
    .command = kCmdWatercolorFilter,
    .parameters = {{kTextBrushLabel, Unit::kSize, 1, 10, 2}, {kTextEdgesLabel, Unit::kPercent, 0, 100, 50}},
    .plan = PlanWatercolor};
