/*
 * Adds the same noise to all three parts of a colour, so that grain alters lightness more than
 * hue, and most strongly in the middle tones.
 */
#include "codes/filters.h"
#include "filters/base/field.h"

namespace {

Effect PlanAddGrain(const Values& values, const Scene& scene) {
  return {[amount = float(values[0] / 255), size = PixelsOf(values[1], scene, 1)](const Block& from,
                                                                                  Block& to) {
    const Field noise = NoiseField(to.Area(), size, 1);
    PaintBlock(to, [&](LongPoint at) {
      const Color color = ColorAt(from, at);
      // The last factor is 0.6 at a luminosity of 0.5 and falls to 0.2 at black and white.
      const float light = Luminosity(color), grain = noise[at] * amount * (0.2f + 1.6f * light * (1 - light));
      return MapColor(color, [=](float part) { return part + grain; });
    });
  }};
}

}  // namespace

extern const Filter kAddGrainFilter = {
    .command = kCmdAddGrainFilter,
    .parameters = {{kTextAmountLabel, Unit::kNumber, 0, 100, 25}, {kTextSizeLabel, Unit::kSize, 0.3, 3, 0.5}},
    .plan = PlanAddGrain,
    .showsDetail = true};
