/*
 * Turns the image into square tiles through a mosaic kernel, laid out from the top left corner of
 * the area.
 */
#include "codes/filters.h"
#include "filters/base/field.h"
#include "filters/base/kernel_effects.h"

namespace {

Effect PlanMosaic(const Values& values, const Scene& scene) {
  // A tile has whole pixels for its side, and at least one.
  const int32_t side = std::max(int32_t(std::lround(PixelsOf(values[0], scene, 2))), 1);
  return KernelEffect(MosaicKernel({side, side}, scene.area.TopLeft(), scene.area));
}

}  // namespace

extern const Filter kMosaicFilter = {.command = kCmdMosaicFilter,
                                     .parameters = {{kTextSizeLabel, Unit::kSize, 3, 100, 20}},
                                     .plan = PlanMosaic,
                                     .moves = Moves::kColorsAndTransparency};
