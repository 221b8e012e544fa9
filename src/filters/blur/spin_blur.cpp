/*
 * Blurs along arcs around the centre of the scene's area, as a series of small turns.
 */
#include "codes/filters.h"
#include "filters/blur/streaks.h"

namespace {

Effect PlanSpinBlur(const Values& values, const Scene& scene) {
  const double angle = RadiansOf(values[0]);
  // Corners travel furthest, so their arc sets the number of passes: 45 degrees at 1000 pixels is
  // about 785.
  return StreakEffect(
      [&](double share) {
        return StreakStep{CentreOf(scene.area), std::polar(1.0, angle * share)};
      },
      angle * HalfDiagonalOf(scene.area), scene.canvas);
}

}  // namespace

extern const Filter kSpinBlurFilter = {.command = kCmdSpinBlurFilter,
                                       .parameters = {{kTextAngleLabel, Unit::kDegrees, 1, 45, 8}},
                                       .plan = PlanSpinBlur,
                                       .moves = Moves::kColorsAndTransparency};
