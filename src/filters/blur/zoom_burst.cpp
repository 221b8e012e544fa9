/*
 * Smears the image along rays from the centre. The scale is exp(growth * share), so shrinking and
 * enlarging mirror each other: a growth of 0.5 runs from about 0.78 to 1.28.
 */
#include "codes/filters.h"
#include "filters/blur/streaks.h"

namespace {

Effect PlanZoomBurst(const Values& values, const Scene& scene) {
  const double growth = values.Fraction(0);
  return StreakEffect(
      [&](double share) {
        return StreakStep{CentreOf(scene.area), std::exp(growth * share)};
      },
      growth * HalfDiagonalOf(scene.area), scene.canvas);
}

}  // namespace

extern const Filter kZoomBurstFilter = {.command = kCmdZoomBurstFilter,
                                        .parameters = {{kTextAmountLabel, Unit::kPercent, 1, 50, 15}},
                                        .plan = PlanZoomBurst,
                                        .moves = Moves::kColorsAndTransparency};
