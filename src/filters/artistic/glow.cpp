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
    // One plane at a time, since the pieces of a wide glow are large.
    for (int plane = 0; const Field& field : small) {
      const Field bright =
          MapFields([](float part, float y) { return part * SmoothStep(0.25f, 0.85f, y); }, field, light);
      const Field soft = Enlarged(Blurred(field, size / 3), to.Area(), by);
      const Field halo =
          Enlarged(MapFields(std::plus(), Blurred(bright, size / 3), Blurred(bright, size)), to.Area(), by);
      uint8_t* out = to[plane].data;
      ForEachPixel(to.Area(), [&](LongPoint at) {
        const float part = *from.At(plane, at).data / 255.0f;
        const float lit = 1 - (1 - part - 0.4f * amount * (soft[at] - part)) * (1 - amount * halo[at] / 2);
        *out++ = uint8_t(std::clamp(lit, 0.0f, 1.0f) * 255 + 0.5f);
      });
      ++plane;
    }
  };
  return {run, Reaching((std::max(BlurredReach(size), BlurredReach(size / 3)) + 4) * by)};
}

}  // namespace

extern const Filter kGlowFilter = {
    .command = kCmdGlowFilter,
    .parameters = {{kTextSizeLabel, Unit::kSize, 3, 50, 15}, {kTextAmountLabel, Unit::kPercent, 0, 100, 60}},
    .plan = PlanGlow};
