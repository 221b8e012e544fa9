/*
 * Blurs colours and transparency with a Gaussian whose sigma is the chosen size in the scene's
 * pixels, so the blur scales with the scene.
 */
#include "codes/filters.h"
#include "filters/base/kernel_effects.h"

namespace {

Effect PlanBlur(const Values& values, const Scene& scene) {
  return KernelEffect(GaussianKernel(BlurOfPixels(values[0] * scene.u)));
}

}  // namespace

extern const Filter kBlurFilter = {.command = kCmdBlurFilter,
                                   .parameters = {{kTextSizeLabel, Unit::kSize, 0.2, 20, 3}},
                                   .plan = PlanBlur,
                                   .moves = Moves::kColorsAndTransparency};
