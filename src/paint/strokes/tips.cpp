/*
 * Makes brush tips as coverage samples and places them over a rectangle of pixels. Place turns a
 * centre into a whole-pixel corner and, for small smooth tips, a phase in quarter pixels. Find
 * looks the tip up by diameter and phase; a new one comes from Compute or is shifted from a tip
 * with less phase. Tips stay in the map, so the planes that Place hands out go on pointing into
 * them.
 */
#include "paint/strokes/tips.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "paint/strokes/rows/tip_rows.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/noise.h"

namespace {

constexpr int kLargestOnQuarters = 64;
constexpr int kRampQuarters = 6;  // the width of a hard tip's edge
constexpr int kNoiseRowStep = 79;
static_assert((kLargestTip + 8) * (kNoiseRowStep + 1) < rows::NoiseBuffer::kLongestRow);

// Half-way goes up, also when the path's arithmetic has left a little less.
int32_t NearestWhole(double value) {
  return static_cast<int32_t>(std::floor(value + 0.5 + 1e-6));
}

LongPoint NearestWhole(RealPoint point) {
  return {NearestWhole(point.v), NearestWhole(point.h)};
}

// Lengths are in quarter pixels, so a radius is twice the diameter. A hard tip of 12 gets 24 + 3 =
// 27, which puts the ramp between 21 and 27. A tip of 1 has a radius of 5, less than the ramp, and
// its softness is capped at 65535.
rows::TipGeometry GeometryOf(TipShape shape, int diameter) {
  if (shape == TipShape::kSoft) return {.phase = {2, 2}, .radiusA = 2 * diameter, .radiusB = 2 * diameter};
  // The middle of the ramp lies on the diameter.
  const int radius = 2 * diameter + kRampQuarters / 2;
  const int phase = shape == TipShape::kJagged && diameter % 2 == 0 ? 0 : 2;
  return {.phase = {phase, phase},
          .radiusA = radius,
          .radiusB = radius,
          .edge = rows::TipEdge::kRamp,
          .softness = static_cast<uint16_t>(std::min(65535, 65535 * kRampQuarters / radius))};
}

}  // namespace

LongRect TipReach(int diameter) {
  const int reach = diameter / 2 + 3;
  return {-reach, -reach, reach + 1, reach + 1};
}

ConstPlane NoiseForTip(uint32_t number) {
  constexpr uint64_t kStride = 7589;
  return {&rows::StandardNoise().Stream()[number * kStride % rows::NoiseBuffer::kPeriod], kNoiseRowStep};
}

PlacedTip TipCache::Place(int diameter, RealPoint centre) {
  const int side = Find(diameter, {}).side;
  const RealPoint corner = centre - RealPoint{side / 2.0, side / 2.0};
  LongPoint whole = NearestWhole(corner);
  LongPoint phase;
  if (!IsAllOrNothing(shape_) && diameter <= kLargestOnQuarters) {
    const LongPoint quarters = NearestWhole(corner * 4);
    // Goes up to the next whole pixel, and the phase moves the tip back: a corner at 10.25 is 41
    // quarters, which gives pixel 11 and phase 3.
    whole = {(quarters.v + 3) >> 2, (quarters.h + 3) >> 2};
    phase = {4 * whole.v - quarters.v, 4 * whole.h - quarters.h};
  }
  return {LongRect::At(whole, {side, side}), Find(diameter, phase).Samples()};
}

// Shifts one axis at a time: phase {1, 2} is made from {0, 2}, and that from {0, 0}; all three are
// kept. References into a std::map survive insertion, so the source stays valid while others are
// added.
TipCache::Tip& TipCache::Find(int diameter, LongPoint phase) {
  const std::tuple key = {diameter, phase.v, phase.h};
  if (const auto found = tips_.find(key); found != tips_.end()) return found->second;
  if (phase == LongPoint{}) return tips_.emplace(key, Compute(diameter)).first->second;

  // The outermost samples are 0, so the last row and column stay so.
  Tip& from = Find(diameter, phase.v != 0 ? LongPoint{0, phase.h} : LongPoint{});
  Tip moved(from.side);
  const LongPoint size = {from.side - 1, from.side - 1};
  if (phase.v != 0) {
    rows::ShiftByQuarters(from.Samples().Transposed(), NoiseForTip(1), moved.Samples().Transposed(), size,
                          phase.v);
  } else {
    rows::ShiftByQuarters(from.Samples(), NoiseForTip(2), moved.Samples(), size, phase.h);
  }
  return tips_.emplace(key, std::move(moved)).first->second;
}

TipCache::Tip TipCache::Compute(int diameter) const {
  if (shape_ == TipShape::kBlock) {
    Tip block(diameter);
    std::ranges::fill(block.samples, 255);
    return block;
  }

  // The lower right quarter is computed, and mirrored.
  const rows::TipGeometry geometry = GeometryOf(shape_, diameter);
  // Rounds up to whole pixels: a radius of 27 quarters gives 7, and with a middle row the side is
  // 15.
  const int half = (geometry.radiusA + 3) / 4;
  const int middle = geometry.phase.h == 0 ? 0 : 1;
  Tip tip(2 * half + middle);
  const Plane all = tip.Samples();
  rows::ComputeTip(geometry, NoiseForTip(0), all.From({half, half}), {half + middle, half + middle});
  rows::CopyRows(all.From({half, 0}).Mirrored(tip.side), all.From({half, 0}), {half + middle, half});
  // This copies rows over their full width, so the left half must be in place first.
  rows::CopyRows(all.UpsideDown(tip.side), all, {half, tip.side});
  if (shape_ == TipShape::kJagged) {
    for (uint8_t& sample : tip.samples) sample = sample >= 128 ? 255 : 0;
  }
  return tip;
}
