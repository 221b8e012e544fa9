/*
 * Draws lines of equal brightness on white, each in a darkened form of the photo's own colour.
 */
#include "codes/filters.h"
#include "filters/artistic/flatten.h"

namespace {

Effect PlanContourLines(const Values& values, const Scene& scene) {
  const double smoothness = PixelsOf(values[1], scene, 1);
  const auto width = float(PixelsOf(1.1, scene, 1));
  const auto run = [=, bands = float(values[0] + 1)](const Block& from, Block& to) {
    const Field light = Blurred(LuminosityOf(from), smoothness);
    PaintBlock(to, [&](LongPoint at) {
      // Five levels make six bands, with lines at 1/6 to 5/6. A light of 0.4 belongs to 2/6; the
      // clamp keeps lines away from black and white.
      const float level = std::clamp(std::round(light[at] * bands), 1.0f, bands - 1) / bands;
      // Dividing by the slope turns a difference in brightness into pixels, so lines stay equally
      // wide on steep and gentle ground. The small amount avoids a division by zero.
      const float distance =
          std::abs(light[at] - level) / (std::hypot(SlopeDown(light, at), SlopeAcross(light, at)) + 1e-6f);
      const float line = std::clamp((width + 1) / 2 - distance, 0.0f, std::min(width, 1.0f));
      return MapColor(ColorAt(from, at), [=](float part) { return 1 + line * (0.6f * part - 1); });
    });
  };
  return {run, Reaching(BlurredReach(smoothness) + 1)};
}

}  // namespace

extern const Filter kContourLinesFilter = {.command = kCmdContourLinesFilter,
                                           .parameters = {{kTextLevelsLabel, Unit::kNumber, 2, 12, 5},
                                                          {kTextSmoothnessLabel, Unit::kSize, 1, 10, 3}},
                                           .plan = PlanContourLines};
