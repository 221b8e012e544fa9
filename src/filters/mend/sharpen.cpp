/*
 * Sharpens with an unsharp mask that is put into one kernel, whose blur follows from the size
 * slider in pixels of the scene. The amount is cut to a whole number: 80.9 acts as 80.
 */
#include "codes/filters.h"
#include "filters/base/field.h"
#include "filters/base/kernel_effects.h"

namespace {

Effect PlanSharpen(const Values& values, const Scene& scene) {
  return KernelEffect(UnsharpMaskKernel(BlurOfPixels(PixelsOf(values[1], scene, 0.6)), {int(values[0]), 2}));
}

}  // namespace

extern const Filter kSharpenFilter = {.command = kCmdSharpenFilter,
                                      .parameters = {{kTextAmountLabel, Unit::kPercent, 0, 300, 80},
                                                     {kTextSizeLabel, Unit::kSize, 0.2, 3, 0.4}},
                                      .plan = PlanSharpen,
                                      .showsDetail = true};
