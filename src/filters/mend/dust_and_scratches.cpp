/*
 * Finds small spots that differ from their surroundings and fills them from the sound pixels
 * around. A median gives the image without specks, and its difference from the photo is judged
 * against the median of such differences nearby. The resulting mask is grown, and what it leaves
 * out is restored from the photo. Bridge then paints over the masked pixels where it finds sound
 * ones on opposite sides; elsewhere the median stays.
 */
#include "codes/filters.h"
#include "color/adjustments/damage.h"
#include "commands/preview/rows/mix_rows.h"
#include "filters/base/field.h"
#include "filters/base/kernel_effects.h"
#include "pixels/rows/byte_rows.h"

namespace {

constexpr double kMarginPerSize = 0.2;
constexpr int kTimesTheUsual = 4;

// The nearest sound pixel on this way, or the pixel itself if there is none within `reach`.
LongPoint SoundPixel(const Block& damage, LongPoint from, LongPoint way, double reach) {
  LongPoint at = from;
  // Counts whole steps within the reach: 5 pixels along {1, 2}, which is 2.24 long, allow two.
  for (double steps = reach / std::hypot(way.v, way.h); steps >= 1; --steps) {
    at = at + way;
    if (*damage.At(0, at).data == 0) return at;
  }
  return from;
}

// What is alike on both sides of the damage most likely goes on beneath it, as an edge does under a hair. So
// of the sound pixels that face each other, those count most that are alike and near.
void Bridge(const Block& photo, const Block& damage, LongPoint at, double reach, const Block& to) {
  // Half a turn of directions; each is also followed backwards.
  constexpr std::array<LongPoint, 8> kWays = {
      {{0, 1}, {1, 2}, {1, 1}, {2, 1}, {1, 0}, {2, -1}, {1, -1}, {1, -2}}};
  std::array<double, Block::kColors> sum = {};
  double weights = 0;
  for (const LongPoint way : kWays) {
    const LongPoint ahead = SoundPixel(damage, at, way, reach), behind = SoundPixel(damage, at, -way, reach);
    // SoundPixel gives back its start when it finds nothing, and one side alone can't show what
    // goes on beneath.
    if (ahead == at || behind == at) continue;
    const double far = std::hypot(ahead.v - at.v, ahead.h - at.h);
    const double wide = std::hypot(ahead.v - behind.v, ahead.h - behind.h);
    std::array<double, Block::kColors> color;
    double unlike = 75;  // so that noise doesn't choose
    for (int plane = 0; plane < Block::kColors; ++plane) {
      const double one = *photo.At(plane, ahead).data, other = *photo.At(plane, behind).data;
      // Mixes by distance: between 100 and 140, one pixel from the first and four wide, it gives
      // 110.
      color[size_t(plane)] = one + (other - one) * far / wide;
      unlike += (one - other) * (one - other);
    }
    // Differences of 10 in all three channels make 375 of the 75, so such a pair counts a fifth of
    // an equal one that is as wide.
    const double weight = 1 / (unlike * wide * wide);
    for (size_t plane = 0; plane < sum.size(); ++plane) sum[plane] += weight * color[plane];
    weights += weight;
  }
  // Leaves the median that the caller has put there.
  if (weights == 0) return;
  for (int plane = 0; plane < Block::kColors; ++plane)
    *to.At(plane, at).data = uint8_t(std::lround(sum[size_t(plane)] / weights));
}

Effect PlanDust(const Values& values, const Scene& scene) {
  const Kernel median = MedianKernel(int(std::lround(PixelsOf(values[0], scene, 1))));
  const Kernel grow =
      MaxMinKernel(int(std::lround(PixelsOf(kMarginPerSize * values[0], scene, 1))), Extreme::kMaximum);
  // How far Bridge looks for sound pixels on each side.
  const int32_t across = median.reach.h / 2 + grow.reach.h + 1;
  const auto run = [=, threshold = int(values[1])](const Block& from, Block& to) {
    const Block smooth = Filtered(from, median);
    const Block differences = LargestDifferences(from, smooth);
    const Block specks = Filtered(differences, median);
    ForEachPixel(specks.Area(), [&](LongPoint at) {
      // Holds the usual difference around the pixel until the verdict replaces it.
      uint8_t& speck = *specks.At(0, at).data;
      speck = IsDamage(*differences.At(0, at).data, speck, threshold, kTimesTheUsual) ? 255 : 0;
    });
    // Takes in the soft rims of the specks, which Bridge would otherwise take for sound.
    const Block mask = Filtered(specks, grow);
    for (int plane = 0; plane < Block::kColors; ++plane) {
      const LongPoint corner = to.Area().TopLeft();
      rows::CopyRows(smooth.At(plane, corner), to[plane], to.Size());
      rows::RestoreWhereEmpty(from.At(plane, corner), to[plane], mask.At(0, corner), to.Size());
    }
    // Reads the photo and writes to `to`, so no mended pixel feeds another.
    ForEachPixel(to.Area(), [&](LongPoint at) {
      if (*mask.At(0, at).data != 0) Bridge(from, mask, at, across, to);
    });
  };
  // The steps build on each other, so their reaches add up: both medians, the growing and the
  // search.
  return {run, Reaching(median.reach + median.reach + grow.reach + LongPoint{across, across})};
}

}  // namespace

extern const Filter kDustFilter = {.command = kCmdDustFilter,
                                   .parameters = {{kTextSizeLabel, Unit::kSize, 0.3, 6, 2.5},
                                                  {kTextThresholdLabel, Unit::kNumber, 0, 100, 20}},
                                   .plan = PlanDust,
                                   .showsDetail = true};
