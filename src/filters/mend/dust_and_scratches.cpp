#include "codes/filters.h"
#include "color/adjustments/damage.h"
#include "commands/preview/rows/mix_rows.h"
#include "filters/base/field.h"
#include "filters/base/kernel_effects.h"
#include "pixels/rows/byte_rows.h"

namespace {

constexpr double kMarginPerSize = 0.2;

Effect PlanDust(const Values& values, const Scene& scene) {
  const Kernel median = MedianKernel(int(std::lround(PixelsOf(values[0], scene, 1))));
  const Kernel grow =
      MaxMinKernel(int(std::lround(PixelsOf(kMarginPerSize * values[0], scene, 1))), Extreme::kMaximum);
  const auto run = [=, threshold = int(values[1])](const Block& from, Block& to) {
    const Block smooth = Filtered(from, median);
    const Block differences = LargestDifferences(from, smooth);
    const Block specks = Filtered(differences, median);
    ForEachPixel(specks.Area(), [&](LongPoint at) {
      uint8_t& speck = *specks.At(0, at).data;
      speck = IsDamage(*differences.At(0, at).data, speck, threshold) ? 255 : 0;
    });
    const Block mask = Filtered(specks, grow);
    for (int plane = 0; plane < Block::kColors; ++plane) {
      rows::CopyRows(smooth.At(plane, to.Area().TopLeft()), to[plane], to.Size());
      rows::RestoreWhereEmpty(from.At(plane, to.Area().TopLeft()), to[plane], mask[0], to.Size());
    }
  };
  return {run, Reaching(median.reach + median.reach + grow.reach)};
}

}  // namespace

extern const Filter kDustFilter = {.command = kCmdDustFilter,
                                   .parameters = {{kTextSizeLabel, Unit::kSize, 0.3, 6, 2.5},
                                                  {kTextThresholdLabel, Unit::kNumber, 0, 100, 20}},
                                   .plan = PlanDust,
                                   .showsDetail = true};
