/*
 * Shifts each pixel by two fields of smooth noise, one across and one down, as rough glass would.
 */
#include "codes/filters.h"
#include "filters/base/field.h"
#include "filters/distort/warp.h"

namespace {

// Smooth noise overshoots 1 by up to this factor.
constexpr double kNoisePeak = 1.6;

Effect PlanFrostedGlass(const Values& values, const Scene& scene) {
  const double size = values[0] * scene.u;
  const auto run = [size, cell = std::max(size / 3, 1.0), canvas = scene.canvas](const Block& from,
                                                                                 Block& to) {
    // RunWarp also asks for places one row below and one column to the right of `to`, so the noise
    // must cover them.
    const LongRect area = to.Area().PlusSides({0, 0, 1, 1});
    const Field across = NoiseField(area, cell, 1), down = NoiseField(area, cell, 2);
    RunWarp([&](LongPoint pixel) { return PlaceOf(pixel) + size * Place(across[pixel], down[pixel]); }, from,
            to, canvas);
  };
  // Has to cover the largest shift: a size of 10 gives 16 + 6 = 22 pixels.
  return {run, Reaching(int32_t(kNoisePeak * size) + 2 * kWarpMargin)};
}

}  // namespace

extern const Filter kFrostedGlassFilter = {.command = kCmdFrostedGlassFilter,
                                           .parameters = {{kTextSizeLabel, Unit::kSize, 1, 20, 5}},
                                           .plan = PlanFrostedGlass,
                                           .moves = Moves::kColorsAndTransparency};
