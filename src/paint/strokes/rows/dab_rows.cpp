/*
 * Applies one dab to a block of bytes: moving samples toward a colour, setting them where the
 * brush reaches a threshold, or adding the dab to the coverage of a stroke. The graded routines
 * share one pattern, a small function of brush, noise and samples that runs over the block and
 * rounds through DitheredProduct. BuildUp and BuildUpToLimits first write the new coverage and
 * then derive the dab's share from it.
 */
#include "paint/strokes/rows/dab_rows.h"

#include <cstdlib>

#include "pixels/rows/sample_loop.h"

namespace rows {
namespace {

// A value at or above the target has distance 0 and stays. Otherwise the step is at most the
// distance, so the result can't pass the target.
constexpr uint8_t Raised(uint8_t value, uint8_t target, uint8_t weight, uint8_t noise) {
  return value + DitheredProduct(weight, static_cast<uint8_t>(std::max(target, value) - value), noise);
}

// Bytes hold no negative difference, so distance and direction are found apart. From 100 toward
// 200 with weight 51 and noise 128 the step is 20, which gives 120.
constexpr uint8_t MovedToward(uint8_t value, uint8_t target, uint8_t weight, uint8_t noise) {
  const auto distance = static_cast<uint8_t>(std::max(value, target) - std::min(value, target));
  const uint8_t step = DitheredProduct(weight, distance, noise);
  return static_cast<uint8_t>(target > value ? value + step : value - step);
}

// Calls visit(brush, noise, sample of each plane...).
template <typename Visit, typename... Planes>
[[gnu::always_inline]] inline void ForEachDabSample(const DabBlock& dab, Visit visit, Planes... planes) {
  ForEachSample(dab.size, visit, dab.brush, dab.noise, planes...);
}

}  // namespace

ROW_ROUTINE void LayColor(const DabBlock& dab, uint8_t color, Plane to) {
  ForEachDabSample(
      dab, [=](uint8_t b, uint8_t n, uint8_t& d) { d = MovedToward(d, color, b, n); }, to);
}

void LayPlane(const DabBlock& dab, ConstPlane colors, Plane to) {
  const auto lay = [](uint8_t b, uint8_t n, uint8_t color, uint8_t& d) { d = MovedToward(d, color, b, n); };
  ForEachDabSample(dab, lay, colors, to);
}

void RaiseToColor(const DabBlock& dab, uint8_t color, Plane to) {
  BuildUpToLimit(dab, color, to);
}

void LayWithOpacity(const DabBlock& dab, ConstPlane colors, int opacity, Plane to) {
  const auto lay = [=](uint8_t b, uint8_t first, uint8_t second, uint8_t color, uint8_t& d) {
    // The second product takes its noise from the next column, so that the two roundings don't
    // depend on the same byte. The extra column of noise is for this.
    const uint8_t way = DitheredProduct(b, static_cast<uint8_t>(std::abs(color - d)), first);
    const uint8_t step = DitheredProduct(way, static_cast<uint8_t>(std::abs(opacity)), second);
    // With colour 200, sample 250, a full brush and opacity -51, both comparisons are false and
    // the step of 10 leads up, away from the colour: 260 wraps to 4.
    d = static_cast<uint8_t>((color > d) == (opacity > 0) ? d + step : d - step);
  };
  ForEachDabSample(dab, lay, dab.noise.From({0, 1}), colors, to);
}

ROW_ROUTINE void MixPlanes(ConstPlane from, ConstPlane noise, Plane to, LongPoint size, uint8_t weight) {
  const auto mix = [=](uint8_t s, uint8_t n, uint8_t& d) { d = MovedToward(d, s, weight, n); };
  ForEachSample(size, mix, from, noise, to);
}

ROW_ROUTINE void ThresholdFill(const DabBlock& dab, uint8_t threshold, uint8_t value, Plane to) {
  ForEachSample(
      dab.size, [=](uint8_t b, uint8_t& d) { d = b >= threshold ? value : d; }, dab.brush, to);
}

ROW_ROUTINE void ThresholdRaise(const DabBlock& dab, uint8_t threshold, uint8_t value, Plane to) {
  const auto raise = [=](uint8_t b, uint8_t& d) { d = std::max(d, b >= threshold ? value : uint8_t{0}); };
  ForEachSample(dab.size, raise, dab.brush, to);
}

void ThresholdBits(const DabBlock& dab, uint8_t threshold, bool set, BitPlane to) {
  for (int row = 0; row < dab.size.v; ++row) {
    for (int i = 0; i < dab.size.h; ++i) {
      if (dab.brush[{row, i}] >= threshold) to.Put({row, i}, set);
    }
  }
}

ROW_ROUTINE void ScaleBrush(const DabBlock& dab, uint8_t opacity, Plane to) {
  ForEachDabSample(
      dab, [=](uint8_t b, uint8_t n, uint8_t& d) { d = DitheredProduct(opacity, b, n); }, to);
}

void BuildUp(const DabBlock& dab, Plane coverage, Plane share) {
  const auto build = [](uint8_t b, uint8_t n, uint8_t& a, uint8_t& q) {
    // What the dab and the stroke each leave uncovered is multiplied, so coverage grows toward 255
    // without passing it.
    a = Inverse(DitheredProduct(Inverse(b), Inverse(a), n));
    q = Quotient(b, a);
  };
  ForEachDabSample(dab, build, coverage, share);
}

ROW_ROUTINE void BuildUpToLimits(const DabBlock& dab, ConstPlane limits, Plane coverage, Plane share) {
  const auto build = [](uint8_t b, uint8_t n, uint8_t limit, uint8_t& a, uint8_t& q) {
    a = Raised(a, limit, b, n);
    // With brush 128, limit 100 and noise 128, the first dab on 0 gives coverage 50 and share 255.
    // The second raises it to 75, of which its own 50 is a share of 170.
    q = Quotient(DitheredProduct(b, limit, n), a);
  };
  ForEachDabSample(dab, build, limits, coverage, share);
}

ROW_ROUTINE void BuildUpToLimit(const DabBlock& dab, uint8_t limit, Plane coverage) {
  ForEachDabSample(
      dab, [=](uint8_t b, uint8_t n, uint8_t& a) { a = Raised(a, limit, b, n); }, coverage);
}

}  // namespace rows
