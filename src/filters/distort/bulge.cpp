/*
 * Swells or pinches the image inside the ellipse that fills the area, and leaves the rest as it
 * is.
 */
#include "codes/filters.h"
#include "filters/distort/warp.h"

namespace {

Effect PlanBulge(const Values& values, const Scene& scene) {
  const auto warp = [area = scene.area, amount = 0.7 * values.Fraction(0)](LongPoint pixel) {
    const Place unit = ToUnitCircle(area, PlaceOf(pixel));
    const double inside = 1 - std::norm(unit);
    // The factor is 1 - amount at the centre, so 0.3 for an amount of 0.7, and meets 1 smoothly at
    // the rim.
    return inside <= 0 ? PlaceOf(pixel) : FromUnitCircle(area, unit * (1 - amount * inside * inside));
  };
  return SmoothWarp(warp, scene.canvas);
}

}  // namespace

extern const Filter kBulgeFilter = {.command = kCmdBulgeFilter,
                                    .parameters = {{kTextAmountLabel, Unit::kNumber, -100, 100, 50}},
                                    .plan = PlanBulge,
                                    .moves = Moves::kColorsAndTransparency};
