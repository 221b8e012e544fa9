/*
 * Makes a grey relief from the difference in brightness between two points on either side of each
 * pixel, along the direction of the light.
 */
#include "codes/filters.h"
#include "filters/base/field.h"
#include "filters/base/places.h"

namespace {

Effect PlanEmboss(const Values& values, const Scene& scene) {
  // Rows count downwards, hence the minus: 135 degrees points up and to the left.
  const Place toLight = std::polar(PixelsOf(values[1], scene, 0.5), -RadiansOf(values[0]));
  const auto run = [down = float(toLight.imag()), across = float(toLight.real()),
                    gain = float(values[2] / 25)](const Block& from, Block& to) {
    const Field light = LuminosityOf(from);
    PaintBlock(to, [&](LongPoint at) {
      return Grey(0.5f + gain * (light.Beside(at, -down, -across) - light.Beside(at, down, across)));
    });
  };
  // Two more pixels cover the fraction that is cut off and the further neighbour that Beside
  // blends in.
  return {run, Reaching(int32_t(std::abs(toLight)) + 2)};
}

}  // namespace

extern const Filter kEmbossFilter = {.command = kCmdEmbossFilter,
                                     .parameters = {{kTextAngleLabel, Unit::kDegrees, 0, 360, 135},
                                                    {kTextSizeLabel, Unit::kSize, 0.3, 5, 1},
                                                    {kTextDepthLabel, Unit::kPercent, 0, 100, 40}},
                                     .plan = PlanEmboss};
