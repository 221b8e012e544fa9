/*
 * Blurs along a straight line by giving StreakEffect steps that are fractions of one shift.
 */
#include "codes/filters.h"
#include "filters/blur/streaks.h"

namespace {

Effect PlanMotionBlur(const Values& values, const Scene& scene) {
  // The imaginary part runs down, so the minus makes positive angles point up: length 20 at 90
  // degrees is 20 pixels upward.
  const Place streak = std::polar(values[0] * scene.u, -RadiansOf(values[1]));
  return StreakEffect([=](double share) { return StreakStep{.shift = streak * share}; }, std::abs(streak),
                      scene.canvas);
}

}  // namespace

extern const Filter kMotionBlurFilter = {.command = kCmdMotionBlurFilter,
                                         .parameters = {{kTextLengthLabel, Unit::kSize, 2, 100, 20},
                                                        {kTextAngleLabel, Unit::kDegrees, -90, 90, 0}},
                                         .plan = PlanMotionBlur,
                                         .moves = Moves::kColorsAndTransparency};
