/*
 * Blends each pixel towards black or white, the more so the further it lies from the middle.
 * Distances are measured in the area of the whole scene, not of the block, so the shade has no
 * seams.
 */
#include "codes/filters.h"
#include "filters/base/field.h"
#include "filters/base/places.h"

namespace {

Effect PlanVignette(const Values& values, const Scene& scene) {
  return {[area = scene.area, amount = float(values.Fraction(0)), size = float(values.Fraction(1))](
              const Block& from, Block& to) {
    const float corner = amount > 0 ? 0 : 1;
    PaintBlock(to, [&](LongPoint at) {
      // Halving the squared distance gives a radius of 1 at (1, 1) and about 0.71 at (1, 0).
      const auto radius = float(std::sqrt(std::norm(ToUnitCircle(area, PlaceOf(at))) / 2));
      // The upper end lies beyond 1, so at radius 1 the full amount is not yet reached.
      const float share = std::abs(amount) * SmoothStep(size, 1.1f, radius);
      // Less than half a level: it breaks up bands, and changes nothing where there is no shade.
      const float dither = 0.49f / 255 * NoiseAt(at, 1);
      return MapColor(ColorAt(from, at), [=](float part) { return part + share * (corner - part) + dither; });
    });
  }};
}

}  // namespace

extern const Filter kVignetteFilter = {.command = kCmdVignetteFilter,
                                       .parameters = {{kTextAmountLabel, Unit::kNumber, -100, 100, 60},
                                                      {kTextSizeLabel, Unit::kPercent, 20, 100, 55}},
                                       .plan = PlanVignette};
