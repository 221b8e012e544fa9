#include "filters/blur/streaks.h"

#include <array>
#include <optional>
#include <vector>

namespace {

using StreakPass = std::array<StreakStep, 2>;

Place Stepped(const StreakStep& step, LongPoint pixel, const LongRect& canvas) {
  const Place from = PlaceOf(pixel) - step.centre, by = step.factor;
  const Place turned = {from.real() * by.real() - from.imag() * by.imag(),
                        from.real() * by.imag() + from.imag() * by.real()};
  return PinnedInto(canvas, turned + step.centre + step.shift);
}

LongRect SourceOfPass(const StreakPass& pass, const LongRect& rect, const LongRect& canvas) {
  std::optional<LongRect> source;
  for (const StreakStep& step : pass) {
    for (const LongPoint corner :
         {rect.TopLeft(), rect.BottomRight(), {rect.top, rect.right}, {rect.bottom, rect.left}}) {
      const LongRect around =
          LongRect::At(PixelAtOrBefore(Stepped(step, corner, canvas)), {2, 2}).InsetByPoint({-1, -1});
      source = source.value_or(around).Union(around);
    }
  }
  return *source;
}

void RunStreakPass(const StreakPass& pass, const Block& from, const Block& to, const LongRect& canvas) {
  const ptrdiff_t down = from.Size().h, planeStep = from[1].data - from[0].data,
                  toPlaneStep = to[1].data - to[0].data;
  const int planes = to.CountPlanes();
  const uint8_t* source = from[0].data;
  uint8_t* out = to[0].data;
  for (LongPoint at = to.Area().TopLeft(); at.v < to.Area().bottom; ++at.v) {
    for (at.h = to.Area().left; at.h < to.Area().right; ++at.h, ++out) {
      std::array<int32_t, Block::kColors + 1> sums = {};
      for (const StreakStep& step : pass) {
        // In 256ths of a pixel.
        const LongPoint fine = PixelAtOrBefore(Stepped(step, at, canvas) * 256.0);
        const int32_t v = fine.v & 255, h = fine.h & 255;
        const uint8_t* in =
            source + ((fine.v >> 8) - from.Area().top) * down + (fine.h >> 8) - from.Area().left;
        for (int plane = 0; plane < planes; ++plane, in += planeStep) {
          sums[plane] +=
              (256 - v) * ((256 - h) * in[0] + h * in[1]) + v * ((256 - h) * in[down] + h * in[down + 1]);
        }
      }
      // Halves go to the even level, or every pass would lighten the photo.
      for (int plane = 0; plane < planes; ++plane) {
        out[plane * toPlaneStep] = uint8_t((sums[plane] + 0xFFFF + (sums[plane] >> 17 & 1)) >> 17);
      }
    }
  }
}

}  // namespace

Effect StreakEffect(const std::function<StreakStep(double)>& stepAt, double longest, const LongRect& canvas) {
  // The last comes first.
  std::vector<StreakPass> passes;
  for (double share = 0.25; passes.empty() || 4 * share * longest > 1.5; share /= 2) {
    passes.insert(passes.begin(), {stepAt(-share), stepAt(share)});
  }
  const auto areasFor = [=](const LongRect& rect) {
    std::vector<LongRect> areas = {rect};
    for (const StreakPass& pass : passes) areas.push_back(SourceOfPass(pass, areas.back(), canvas));
    return areas;
  };
  const auto run = [=](const Block& from, Block& to) {
    const std::vector<LongRect> areas = areasFor(to.Area());
    std::optional<Block> sofar;
    for (size_t pass = passes.size() - 1; pass > 0; --pass) {
      Block next(areas[pass], to.CountPlanes());
      RunStreakPass(passes[pass], sofar ? *sofar : from, next, canvas);
      sofar = std::move(next);
    }
    RunStreakPass(passes.front(), sofar ? *sofar : from, to, canvas);
  };
  return {run, [=](const LongRect& rect) { return areasFor(rect).back(); }};
}
