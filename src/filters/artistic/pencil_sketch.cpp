/*
 * Draws in grey by laying ink on white paper. Outlines appear where a pixel is darker than its
 * blurred surroundings, and two layers of slanting strokes shade the dark tones. HatchAt makes the
 * strokes from the position in the photo, so they run on from block to block.
 */
#include "codes/filters.h"
#include "filters/base/field.h"

namespace {

// Long, thin strokes that run along `along`. Both count cells.
float HatchAt(double across, double along, uint32_t seed) {
  // Blends the noise of four neighbouring cells. Callers divide by 1.6 across and 28 along, which
  // makes strokes about 17 times as long as wide.
  const LongPoint cell = {int32_t(std::floor(across)), int32_t(std::floor(along))};
  const auto inStroke = [&](int32_t v) {
    return std::lerp(NoiseAt({v, cell.h}, seed), NoiseAt({v, cell.h + 1}, seed), float(along - cell.h));
  };
  return std::lerp(inStroke(cell.v), inStroke(cell.v + 1), float(across - cell.v));
}

Effect PlanPencilSketch(const Values& values, const Scene& scene) {
  const double u = PixelsOf(1, scene, 0.7), line = values[0] * u;
  const auto run = [=, shading = float(values.Fraction(1))](const Block& from, Block& to) {
    const Field grey = Blurred(LuminosityOf(from), u / 2), around = Blurred(grey, line),
                tones = Blurred(grey, 2 * u);
    const Field paper = NoiseField(to.Area(), u, 2);
    PaintBlock(to, [&](LongPoint at) {
      // A grey of 0.3 amid 0.5 gives a ratio of 0.64 and an outline of about 0.94. The 0.06 keeps
      // the ratio steady near black.
      const float outline = std::tanh(5 * std::max(0.99f - (grey[at] + 0.06f) / (around[at] + 0.06f), 0.0f));
      const double rising = (at.h + at.v) / u, falling = (at.h - at.v) / u;
      const float dark = 1 - tones[at];
      const float tone =
          SmoothStep(0.15f, 1, dark) * (0.6f + 0.55f * HatchAt(rising / 1.6, falling / 28, 1)) +
          SmoothStep(0.55f, 1, dark) * (0.3f + 0.4f * HatchAt(falling / 1.6, rising / 28, 3));
      const float ink = 1 - (1 - 0.85f * outline) * (1 - shading * std::clamp(tone, 0.0f, 1.0f));
      return Grey(1 - ink * (1 + 0.25f * paper[at]));
    });
  };
  return {run, Reaching(BlurredReach(u / 2) + std::max(BlurredReach(line), BlurredReach(2 * u)))};
}

}  // namespace

extern const Filter kPencilSketchFilter = {
    .command = kCmdPencilSketchFilter,
    .parameters = {{kTextLineLabel, Unit::kSize, 1, 6, 2}, {kTextShadingLabel, Unit::kPercent, 0, 100, 50}},
    .plan = PlanPencilSketch};
