/*
 * Paints on a copy of the photo that is reduced by PainterlyReduction and enlarges the result.
 * PaintInOil first flattens the colours, then finds a stroke direction for each pixel and smears
 * colour along it. The same pass averages noise along the strokes into ridges, which are then lit
 * like thick paint. Sizes inside are in pixels of the small copy, so the reach is multiplied back
 * at the end.
 */
#include "codes/filters.h"
#include "filters/artistic/flatten.h"

namespace {

constexpr int kBristleSteps = 8;      // to either side; colour is carried half as far
constexpr double kBristleStep = 0.3;  // of the brush
constexpr double kBristleBlur = 0.6;  // pixels

// Along the edges.
Field StrokeAngles(const Colors& colors, double u, double brush) {
  const Field light = Blurred(LuminosityOf(colors), u);
  const Field down = MakeField(light.Area(), [&](LongPoint at) { return SlopeDown(light, at); });
  const Field across = MakeField(light.Area(), [&](LongPoint at) { return SlopeAcross(light, at); });
  // Averages twice the angle of the slope, so that the opposite slopes on the two sides of a line
  // support each other instead of cancelling. Halving gives the angle back, and the quarter turn
  // leads along the edge: a slope straight across gives 0, then 90 degrees, a stroke that runs
  // down.
  const auto spread = [&](auto function) { return Blurred(MapFields(function, down, across), 2 * brush); };
  // The small amounts give an even sky a direction.
  return MapFields(
      [](float sine, float cosine) { return std::atan2(sine + 1e-7f, cosine - 1e-7f) / 2 + 1.5708f; },
      spread([](float v, float h) { return 2 * v * h; }),
      spread([](float v, float h) { return h * h - v * v; }));
}

Colors PaintInOil(const Colors& photo, double u, double brush, float relief) {
  const Colors flat = Flatten(photo, FlattenRadius(brush));
  const Field angles = StrokeAngles(flat, u, brush);
  const LongRect area = angles.Area();
  const Field bristles = NoiseField(area, brush / 2, 1);

  Field ridges(area);
  const Colors smeared = MakeColors(area, [&](LongPoint at) {
    const auto down = float(kBristleStep * brush * std::sin(angles[at])),
               across = float(kBristleStep * brush * std::cos(angles[at]));
    Color sum = {};
    float ridge = 0;
    for (int step = -kBristleSteps; step <= kBristleSteps; ++step) {
      const LongPoint from =
          at + LongPoint{int32_t(std::floor(step * down + 0.5f)), int32_t(std::floor(step * across + 0.5f))};
      ridge += bristles[from];
      // Ridges take all 17 samples, colour just the 9 from -4 to 4, so that its weights of 1/9 add
      // up to one.
      if (2 * std::abs(step) > kBristleSteps) continue;
      for (size_t plane = 0; plane < sum.size(); ++plane)
        sum[plane] += flat[plane][from] / (kBristleSteps + 1);
    }
    ridges.Row(at.v)[at.h - area.left] = ridge / (2 * kBristleSteps + 1);
    return sum;
  });

  ridges = Blurred(ridges, kBristleBlur);
  return MakeColors(area, [&](LongPoint at) {
    const Color color = ColorAt(smeared, at);
    // Slopes get gentler as the bristles widen with the brush, and the factor makes up for it.
    const float lit =
        0.35f * float(brush) * (SlopeDown(ridges, at) + SlopeAcross(ridges, at)) + 0.3f * ridges[at];
    const float gleam = 0.4f * relief * lit * (0.3f + Luminosity(color));
    return MapColor(Saturated(color, 1.15f), [=](float part) { return part + gleam; });
  });
}

Effect PlanOilPaint(const Values& values, const Scene& scene) {
  const int by = PainterlyReduction(scene);
  const double u = PixelsOf(1, scene, 0.5) / by, brush = values[0] * u;
  // The smear needs no share of its own: it fetches colour at most 1.2 brushes away, less than the
  // blur of the angles reaches.
  const int32_t reach = FlattenReach(FlattenRadius(brush)) + BlurredReach(u) + BlurredReach(2 * brush) +
                        BlurredReach(kBristleBlur) + 6;
  const auto run = [=, relief = float(values.Fraction(1))](const Block& from, Block& to) {
    const Colors paint = MapEachField(PaintInOil(ColorsOf(from, by), u, brush, relief),
                                      [&](const Field& field) { return Enlarged(field, to.Area(), by); });
    PaintBlock(to, [&](LongPoint at) { return ColorAt(paint, at); });
  };
  return {run, Reaching(reach * by)};
}

}  // namespace

extern const Filter kOilPaintFilter = {
    .command = kCmdOilPaintFilter,
    .parameters = {{kTextBrushLabel, Unit::kSize, 1, 10, 3}, {kTextReliefLabel, Unit::kPercent, 0, 100, 50}},
    .plan = PlanOilPaint};
