/*
 * Shifts pixels along a wave whose kind, height and length the user chooses. Straight waves depend
 * on one coordinate, the pond on the distance from the centre.
 */
#include "codes/filters.h"
#include "filters/distort/warp.h"

namespace {

// In the order of their menu.
enum class RippleKind { kAcross, kDown, kPond, kZigzag };

Effect PlanRipple(const Values& values, const Scene& scene) {
  const double height = values[1] * scene.u, pace = 2 * std::numbers::pi / (values[2] * scene.u);
  const auto warp = [=, kind = RippleKind(int(values[0])), centre = CentreOf(scene.area)](LongPoint pixel) {
    const Place place = PlaceOf(pixel), outward = place - centre;
    switch (kind) {
      case RippleKind::kAcross: return place + height * std::sin(pace * outward.imag());
      case RippleKind::kDown: return place + Place(0, height * std::sin(pace * outward.real()));
      case RippleKind::kZigzag:
        // The arcsine of a sine is a triangle wave up to half of pi, so this factor brings its
        // peaks to 1.
        return place + height * std::asin(std::sin(pace * outward.imag())) * 2 / std::numbers::pi;
      case RippleKind::kPond: break;
    }
    // Keeps the division below from meeting 0 at the centre.
    const double radius = std::max(std::sqrt(std::norm(outward)), 0.5);
    return place + outward * (height * std::sin(pace * radius) / radius);
  };
  // None of the kinds shifts by more than `height`, which the reach relies on.
  return ShiftingWarp(warp, height, scene.canvas);
}

}  // namespace

extern const Filter kRippleFilter = {
    .command = kCmdRippleFilter,
    .parameters = {{kTextKindLabel, Unit::kChoice, 0, 3, 0, kMenuRippleKinds},
                   {kTextHeightLabel, Unit::kSize, 1, 40, 8},
                   {kTextLengthLabel, Unit::kSize, 10, 300, 60}},
    .plan = PlanRipple,
    .moves = Moves::kColorsAndTransparency};
