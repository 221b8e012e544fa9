/*
 * Sharpens a grey copy of the image and adds the change to the colours. The plan makes the kernels
 * once; each run filters the grey plane three times, for the sharpened light and for the darkest
 * and brightest light nearby, then paints from these.
 */
#include "codes/filters.h"
#include "filters/base/field.h"
#include "filters/base/kernel_effects.h"
#include "pixels/rows/convert_rows.h"

namespace {

// Sharpens the light alone, and never beyond that of the neighbours: no halo, no coloured fringe.
Effect PlanCrispEdges(const Values& values, const Scene& scene) {
  const double size = PixelsOf(values[1], scene, 0.6);
  const Kernel sharpen = UnsharpMaskKernel(BlurOfPixels(size), {int(values[0]), 4});
  const int radius = int(std::ceil(size));
  const auto run = [=](const Block& from, Block& to) {
    const Block light(from.Area(), 1);
    rows::PlanesToGray({from[0], from[1], from[2]}, light[0], light.Size());
    const Block sharp = Filtered(light, sharpen);
    const Block least = Filtered(light, MaxMinKernel(radius, Extreme::kMinimum));
    const Block most = Filtered(light, MaxMinKernel(radius, Extreme::kMaximum));
    PaintBlock(to, [&](LongPoint at) {
      // The bounds include the pixel's own light, so they are in order. Where light is 100, its
      // neighbours reach 110 and sharpening gives 130, the change is 10.
      const int change = std::clamp(*sharp.At(0, at).data, *least.At(0, at).data, *most.At(0, at).data) -
                         *light.At(0, at).data;
      // The same change for all channels keeps the differences between them.
      return MapColor(ColorAt(from, at), [=](float part) { return part + float(change) / 255; });
    });
  };
  // The filters work side by side on the same plane, so the larger reach is enough.
  return {run, Reaching(std::max(sharpen.reach.v, radius))};
}

}  // namespace

extern const Filter kCrispEdgesFilter = {.command = kCmdCrispEdgesFilter,
                                         .parameters = {{kTextAmountLabel, Unit::kPercent, 0, 300, 120},
                                                        {kTextSizeLabel, Unit::kSize, 0.3, 5, 0.8}},
                                         .plan = PlanCrispEdges,
                                         .showsDetail = true};
