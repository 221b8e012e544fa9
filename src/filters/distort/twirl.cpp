/*
 * Turns the image about its centre, inside the ellipse that fills the area.
 */
#include "codes/filters.h"
#include "filters/distort/warp.h"

namespace {

Effect PlanTwirl(const Values& values, const Scene& scene) {
  const auto warp = [area = scene.area, angle = RadiansOf(values[0])](LongPoint pixel) {
    const Place unit = ToUnitCircle(area, PlaceOf(pixel));
    const double toRim = 1 - std::sqrt(std::norm(unit));
    // The turn fades with the square of the distance to the rim: 120 degrees become 30 halfway. It
    // is negative because a warp names the source.
    return toRim <= 0 ? PlaceOf(pixel) : FromUnitCircle(area, unit * std::polar(1.0, -angle * toRim * toRim));
  };
  return SmoothWarp(warp, scene.canvas);
}

}  // namespace

extern const Filter kTwirlFilter = {.command = kCmdTwirlFilter,
                                    .parameters = {{kTextAngleLabel, Unit::kDegrees, -720, 720, 120}},
                                    .plan = PlanTwirl,
                                    .moves = Moves::kColorsAndTransparency};
