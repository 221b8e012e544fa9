/*
 * Lights a woven surface and lays it over a slightly softened photo. WeaveOf computes the height
 * of the threads from the position alone, and PlanCanvas shades each pixel by the slope and height
 * found there. Only the softening reads neighbouring pixels of the photo, so it alone sets the
 * reach.
 */
#include <numbers>

#include "codes/filters.h"
#include "filters/artistic/flatten.h"

namespace {

// How high the threads stand.
Field WeaveOf(const LongRect& area, double pitch) {
  const Field swayAcross = NoiseField(area, 3 * pitch, 1), swayDown = NoiseField(area, 3 * pitch, 2);
  // The cells are ten times as long as a thread is wide, so thickness varies slowly along it.
  const Field warpSlubs = NoiseField(area, 10 * pitch, pitch, 3),
              weftSlubs = NoiseField(area, pitch, 10 * pitch, 4);
  return MakeField(area, [&](LongPoint at) {
    const auto warp = float(std::sin(std::numbers::pi * (at.h / pitch + 0.15 * swayAcross[at])));
    const auto weft = float(std::sin(std::numbers::pi * (at.v / pitch + 0.15 * swayDown[at])));
    // The sign changes from thread to thread, which makes them pass over and under. Where both
    // sines are 1, warp stands at 1.0 and weft at 0.4 before the slubs; one warp thread further it
    // is the reverse.
    const float over = 0.3f * warp * weft;
    return std::max(std::abs(warp) * (0.7f + over + 0.15f * warpSlubs[at]),
                    std::abs(weft) * (0.7f - over + 0.15f * weftSlubs[at]));
  });
}

Effect PlanCanvas(const Values& values, const Scene& scene) {
  const double pitch = PixelsOf(values[0], scene, 3);
  const auto run = [pitch, depth = float(values.Fraction(1))](const Block& from, Block& to) {
    // The slopes read one pixel beyond the block on each side.
    const Field weave = WeaveOf(to.Area().InsetByPoint({-1, -1}), pitch);
    const Colors soft =
        MapEachField(ColorsOf(from), [=](const Field& field) { return Blurred(field, pitch / 10); });
    PaintBlock(to, [&](LongPoint at) {
      const float lit = depth * (0.07f * float(pitch) * (SlopeDown(weave, at) + SlopeAcross(weave, at)) +
                                 0.3f * (weave[at] - 0.62f));
      return MapColor(ColorAt(soft, at), [=](float part) { return part * (1 + lit) + 0.15f * lit; });
    });
  };
  return {run, Reaching(BlurredReach(pitch / 10))};
}

}  // namespace

extern const Filter kCanvasFilter = {
    .command = kCmdCanvasFilter,
    .parameters = {{kTextThreadLabel, Unit::kSize, 3, 15, 7}, {kTextDepthLabel, Unit::kPercent, 0, 100, 50}},
    .plan = PlanCanvas};
