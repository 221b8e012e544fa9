/*
 * Makes long streaks cheaply: each pass averages two copies of the image moved in opposite
 * directions, so the number of samples doubles with every pass. StreakEffect picks the passes and
 * works out, from the result back to the source, which area each one needs. Running then goes the
 * other way, from the packed source block through the passes to the planes of the result.
 */
#include "filters/blur/streaks.h"

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "filters/blur/rows/streak_rows.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/display_rows.h"

namespace {

using StreakPass = std::array<StreakStep, 2>;

// FindPlacesOfRow computes the same place for a whole row. The two must agree, or a pass would
// read outside the area that SourceOfPass asked for.
Place Stepped(const StreakStep& step, LongPoint pixel, const LongRect& canvas) {
  const Place from = PlaceOf(pixel) - step.centre, by = step.factor;
  const Place turned = {from.real() * by.real() - from.imag() * by.imag(),
                        from.real() * by.imag() + from.imag() * by.real()};
  return PinnedInto(canvas, turned + step.centre + step.shift);
}

LongRect SourceOfPass(const StreakPass& pass, const LongRect& rect, const LongRect& canvas) {
  std::optional<LongRect> source;
  // The step keeps straight lines straight, so the corners bound all places between them.
  for (const StreakStep& step : pass) {
    for (const LongPoint corner :
         {rect.TopLeft(), rect.BottomRight(), {rect.top, rect.right}, {rect.bottom, rect.left}}) {
      // Two pixels each way for the interpolation, and one more around them because places are
      // rounded later. A place of 7.97 starts at pixel 7 but rounds to 8, which reads 8 and 9; the
      // margin covers 6 to 9.
      const LongRect around =
          LongRect::At(PixelAtOrBefore(Stepped(step, corner, canvas)), {2, 2}).InsetByPoint({-1, -1});
      source = source.value_or(around).Union(around);
    }
  }
  return *source;
}

// All planes of a block side by side, since they come from the same places.
class PackedBlock {
public:
  explicit PackedBlock(const LongRect& area)
      : area_(area), memory_(std::make_unique<TTempBuffer>(int64_t{4} * area.Height() * area.Width())) {}
  explicit PackedBlock(const Block& block) : PackedBlock(block.Area()) {
    // With three planes the spare lane repeats the third, and Unpack leaves it out.
    const Plane last = block[block.CountPlanes() - 1];
    rows::FourPlanesToPixels({last, block[0], block[1], block[2]}, Pixels(), block.Size());
  }

  const LongRect& Area() const { return area_; }
  PixelPlane Pixels() const { return {reinterpret_cast<uint32_t*>(memory_->Bytes().data()), area_.Width()}; }

  void Unpack(const Block& to) const {
    constexpr Lane kLanes[] = {Lane::kRed, Lane::kGreen, Lane::kBlue, Lane::kScratch};
    for (int plane = 0; plane < to.CountPlanes(); ++plane)
      rows::CopyRows(Pixels().Samples(kLanes[plane]), to[plane], to.Size());
  }

private:
  LongRect area_;
  std::unique_ptr<TTempBuffer> memory_;
};

void FindPlacesOfRow(const StreakStep& step, LongPoint first, const LongRect& canvas, LongPoint start,
                     rows::PlacesOfRow& places) {
  const Place from = PlaceOf(first) - step.centre, by = step.factor, offset = step.centre + step.shift;
  rows::FindPlaces({from.real(), by.real(), offset.real() - from.imag() * by.imag(), double(canvas.left),
                    double(canvas.right - 1)},
                   start.h, places.across);
  rows::FindPlaces({from.real(), by.imag(), offset.imag() + from.imag() * by.real(), double(canvas.top),
                    double(canvas.bottom - 1)},
                   start.v, places.down);
}

PackedBlock RunStreakPass(const StreakPass& pass, const PackedBlock& from, const LongRect& area,
                          const LongRect& canvas) {
  PackedBlock to(area);
  std::array<rows::PlacesOfRow, 2> places;
  for (rows::PlacesOfRow& each : places) {
    each.down.resize(size_t(area.Width()));
    each.across.resize(size_t(area.Width()));
  }
  for (int32_t v = area.top; v < area.bottom; ++v) {
    // Places count from the corner of `from`, so they index its pixels directly and are not
    // negative.
    for (size_t step = 0; step < pass.size(); ++step)
      FindPlacesOfRow(pass[step], {v, area.left}, canvas, from.Area().TopLeft(), places[step]);
    rows::MeansOfTwoPlaces(from.Pixels(), places, to.Pixels().Row(v - area.top));
  }
  return to;
}

}  // namespace

Effect StreakEffect(const std::function<StreakStep(double)>& stepAt, double longest, const LongRect& canvas) {
  // The last comes first.
  std::vector<StreakPass> passes;
  // Goes on while the samples so far lie more than 1.5 pixels apart. A length of 20 takes shares
  // 1/4 to 1/32, four passes, whose 16 samples are 1.25 pixels apart. Even a length of 0 gets one
  // pass. Steps must add up, so that shares a and b in turn amount to a + b.
  for (double share = 0.25; passes.empty() || 4 * share * longest > 1.5; share /= 2) {
    passes.insert(passes.begin(), {stepAt(-share), stepAt(share)});
  }
  // Entry 0 is the result; passes[i] writes areas[i] and reads areas[i + 1].
  const auto areasFor = [=](const LongRect& rect) {
    std::vector<LongRect> areas = {rect};
    for (const StreakPass& pass : passes) areas.push_back(SourceOfPass(pass, areas.back(), canvas));
    return areas;
  };
  const auto run = [=](const Block& from, Block& to) {
    const std::vector<LongRect> areas = areasFor(to.Area());
    PackedBlock sofar(from);
    // Backwards, from the largest share to the smallest, so that the last pass writes exactly the
    // area of `to`.
    for (size_t pass = passes.size(); pass-- > 0;)
      sofar = RunStreakPass(passes[pass], sofar, areas[pass], canvas);
    sofar.Unpack(to);
  };
  return {run, [=](const LongRect& rect) { return areasFor(rect).back(); }};
}
