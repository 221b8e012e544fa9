/*
 * Blurs the photo by a fixed amount and then mixes it with the sharp original, so the slider
 * changes the share of the mix and not the width of the blur.
 */
#include <cmath>

#include "codes/filters.h"
#include "commands/preview/rows/mix_rows.h"
#include "filters/base/kernel_effects.h"

namespace {

Effect PlanSoften(const Values& values, const Scene& scene) {
  const Kernel blur = GaussianKernel(BlurOfPixels(5 * scene.u));
  const auto share = uint8_t(std::lround(255 * values.Fraction(0)));
  return {
      [=](const Block& from, Block& to) {
        // The blur must come first, because the mix works on what `to` already holds.
        RunKernel(blur, from, to);
        for (int plane = 0; plane < to.CountPlanes(); ++plane) {
          // `from` is larger by the blur's reach, so its samples are taken from the corner of
          // `to`.
          rows::RestoreOutsideMask(from.At(plane, to.Area().TopLeft()), to[plane], {&share, 0, 0}, to.Size());
        }
      },
      Reaching(blur.reach)};
}

}  // namespace

extern const Filter kSoftenFilter = {.command = kCmdSoftenFilter,
                                     .parameters = {{kTextAmountLabel, Unit::kPercent, 0, 100, 60}},
                                     .plan = PlanSoften,
                                     .moves = Moves::kColorsAndTransparency};
