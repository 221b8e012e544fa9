#include "codes/filters.h"
#include "filters/base/field.h"

namespace {

Effect PlanGlow(const Values& values, const Scene& scene) {
  // A wide glow has no detail, so it can be made from a still smaller copy.
  const int by = std::max(PainterlyReduction(scene), int(values[0] * scene.u / 9));
  const double size = values[0] * scene.u / by;
  const auto run = [=, amount = float(values.Fraction(1))](const Block& from, Block& to) {
    const Colors small = ColorsOf(from, by);
    const Field light = LuminosityOf(small);
    const Colors soft = MapEachField(
        small, [&](const Field& field) { return Enlarged(Blurred(field, size / 3), to.Area(), by); });
    const Colors halo = MapEachField(small, [&](const Field& field) {
      const Field bright =
          MapFields([](float part, float y) { return part * SmoothStep(0.25f, 0.85f, y); }, field, light);
      return Enlarged(MapFields(std::plus(), Blurred(bright, size / 3), Blurred(bright, size)), to.Area(),
                      by);
    });
    PaintBlock(to, [&](LongPoint at) {
      Color color = ColorAt(from, at);
      for (size_t plane = 0; float& part : color) {
        part = 1 - (1 - part - 0.4f * amount * (soft[plane][at] - part)) * (1 - amount * halo[plane][at] / 2);
        ++plane;
      }
      return color;
    });
  };
  return {run, Reaching((std::max(BlurredReach(size), BlurredReach(size / 3)) + 4) * by)};
}

}  // namespace

extern const Filter kGlowFilter = {
    .command = kCmdGlowFilter,
    .parameters = {{kTextSizeLabel, Unit::kSize, 3, 50, 15}, {kTextAmountLabel, Unit::kPercent, 0, 100, 60}},
    .plan = PlanGlow};
