#include "codes/filters.h"
#include "filters/artistic/flatten.h"

namespace {

Effect PlanFindEdges(const Values& values, const Scene& scene) {
  const double size = PixelsOf(values[0], scene, 0.5);
  // The gain makes up for the blur, so that lines get wider with the size but no paler.
  const auto run = [size, gain = float(8 * std::max(size, 0.5))](const Block& from, Block& to) {
    const Colors soft =
        MapEachField(ColorsOf(from), [=](const Field& field) { return Blurred(field, size); });
    PaintBlock(to, [&](LongPoint at) {
      const auto edge = [&](const Field& field) {
        return 1 - gain * std::hypot(SlopeDown(field, at), SlopeAcross(field, at));
      };
      return Color{edge(soft[0]), edge(soft[1]), edge(soft[2])};
    });
  };
  return {run, Reaching(BlurredReach(size) + 1)};
}

}  // namespace

extern const Filter kFindEdgesFilter = {.command = kCmdFindEdgesFilter,
                                        .parameters = {{kTextSizeLabel, Unit::kSize, 0.3, 4, 0.7}},
                                        .plan = PlanFindEdges};
