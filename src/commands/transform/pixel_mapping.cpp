/*
 * Finds how pixels get from a rectangle onto four corners, and carries masks and channels there.
 * The simplest way that fits is chosen: flipping or scaling for an upright rectangle, then
 * turning, then a general projection. Each gives a PixelMapping, which holds the destination,
 * whether pixels get mixed, and the function that transfers one buffer. ChannelMapper calls that
 * function for one buffer after another, as one progress step each, and weighs colours by their
 * coverage where mixing calls for it.
 */
#include "commands/transform/pixel_mapping.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "foundation/progress/progress.h"
#include "pixels/transform/resample.h"
#include "pixels/transform/weighed_colors.h"
#include "shell/preferences_record.h"

namespace {

// In pixels; it absorbs the rounding errors of the angle and of the turned corners.
constexpr double kSamePlace = 1e-3;
// A perspective that reduces more than this would skip pixels.
constexpr double kSmallestMappedScale = 0.7;

// Nothing unless it is an upright rectangle.
std::optional<Flips> FlipsOf(const Quad& q) {
  // Equal sums of opposite corners mean that the diagonals share their middle, so this is a
  // parallelogram. One level and one vertical side then make it an upright rectangle.
  if (q[0] + q[2] != q[1] + q[3]) return std::nullopt;
  if (q[0].v == q[1].v && q[0].h == q[3].h) return Flips{q[0].h > q[1].h, q[0].v > q[3].v};
  // Here the top side has become vertical. Corners (v, h) of (0, 5), (10, 5), (10, 0), (0, 0) are
  // a quarter turn: transposed, with only the second flip set.
  if (q[0].h == q[1].h && q[0].v == q[3].v) return Flips{q[0].v > q[1].v, q[0].h > q[3].h, true};
  return std::nullopt;
}

PixelMapping UprightMapping(const LongRect& source, const LongRect& destination, Flips flips) {
  const LongPoint flippedSize = flips.SizeAfter(source.Size());
  // Sizes are compared after the transposition: 5 by 10 laid on its side fits 10 by 5 without
  // scaling, and each pixel is just copied.
  const bool scales = flippedSize != destination.Size();
  return {destination, scales, [=](const TPixelBuffer& from, TPixelBuffer& to, SourceSampling sampling) {
            if (!scales) return CopyFlippedTransposed(from, to, flips);
            PixelBufferRef flipped = from.Clone();
            if (flips != Flips{}) {
              const auto part = BeginProgressPart(0.3);
              flipped = NewPixelBuffer(LongRect::OfSize(flippedSize), from.Depth());
              CopyFlippedTransposed(from, *flipped, flips);
            }
            ResampleChannel(*flipped, to, flipped->Bounds(), to.Bounds(), sampling.interpolation);
          }};
}

// Nothing unless the corners are those of the rectangle, turned and moved.
std::optional<PixelMapping> TurningMapping(const LongRect& source, const RealQuad& corners) {
  const RealPoint top = corners[1] - corners[0];
  const double radians = std::atan2(top.v, top.h);
  const RealPoint offset = QuadCentre(corners) - QuadCentre(QuadFromRect(source));
  // The source is turned by the angle of the top side and moved to the same centre. If the other
  // corners then do not match, the shape is also scaled, flipped or skewed.
  const RealQuad turned = MovedQuad(TurnedQuad(QuadFromRect(source), radians), offset);
  if (!std::ranges::equal(turned, corners,
                          [](RealPoint a, RealPoint b) { return Length(a - b) < kSamePlace; })) {
    return std::nullopt;
  }
  PixelMapping mapping =
      MappingByAngle(source, static_cast<Angle>(std::lround(radians * kStraightAngle / std::numbers::pi)));
  // The angle's mapping turns the source where it lies, so only its destination has to move, by
  // whole pixels.
  mapping.destination += Round(offset);
  return mapping;
}

// What becomes much smaller is first reduced to about its final size, or thin lines would break up and edges
// get steps.
void MapOntoQuad(const TPixelBuffer& from, TPixelBuffer& to, const Quad& quad, SourceSampling sampling) {
  const auto reduced = [&](int32_t side, double wanted) {
    // Each side is judged alone: 1000 pixels that become 600 are under 700 and are reduced first,
    // while 800 go straight to the projection. Nearest picks single pixels anyway and is left out.
    const bool skips =
        sampling.interpolation != Interpolation::kNearest && wanted < side * kSmallestMappedScale;
    return skips ? std::max(static_cast<int32_t>(std::lround(wanted)), 1) : side;
  };
  const LongRect& source = from.Bounds();
  const RealPoint wanted = LongerSides(quad);
  const LongPoint size = {reduced(source.Height(), wanted.v), reduced(source.Width(), wanted.h)};
  if (size == source.Size()) return MapChannelToQuad(from, to, quad, sampling);

  const PixelBufferRef small = NewPixelBuffer(LongRect::OfSize(size), from.Depth());
  {
    const auto part = BeginProgressPart(0.5);
    ResampleChannel(from, *small, source, small->Bounds(), sampling.interpolation);
  }
  MapChannelToQuad(*small, to, quad, sampling);
}

}  // namespace

PixelMapping MappingOntoQuad(const LongRect& source, const RealQuad& corners) {
  const Quad quad = RoundQuad(corners);
  // This looks at rounded corners, so a turn too slight to change them counts as upright and mixes
  // nothing.
  if (const auto flips = FlipsOf(quad)) return UprightMapping(source, QuadBounds(quad), *flips);
  if (const auto turning = TurningMapping(source, corners)) return *turning;
  return {QuadBounds(quad), true, [=](const TPixelBuffer& from, TPixelBuffer& to, SourceSampling sampling) {
            MapOntoQuad(from, to, quad, sampling);
          }};
}

PixelMapping MappingByAngle(const LongRect& source, Angle angle) {
  // Upright one way and lying the other, so that four quarter turns end where they began.
  const Rounding halves = source.Height() < source.Width() ? Rounding::kDown : Rounding::kUp;
  // Multiples of a right angle only rearrange pixels. The remainder test holds for negative angles
  // too.
  return {RotatedRectPlacement(source, source, angle, halves), angle % kRightAngle != 0,
          [=](const TPixelBuffer& from, TPixelBuffer& to, SourceSampling sampling) {
            RotateChannel(from, to, angle, sampling);
          }};
}

PixelBufferRef ChannelMapper::MapMask(const PixelBufferRef& mask, uint8_t fill) {
  // No mask means that all of the source counts, so it goes in as 255. A null result means
  // something else: no pixel differs from the fill.
  const PixelBufferRef whole = NewConstantPixelBuffer(source_, 8, mask ? fill : 255);
  if (mask) mask->CopyAllTo(*whole);
  const PixelBufferRef mapped = Map(*whole, {GetPreferences().interpolation, fill});
  const LongRect content = mapped->GetContentBounds(fill);
  return content.IsEmpty() ? nullptr : mapped->CloneRect(content);
}

ChannelSet ChannelMapper::MapChannels(ChannelSet channels, const PixelBufferRef& coverage,
                                      const LongRect& kept) {
  // Without weights, colour hidden under transparent pixels would bleed into the edges: an even
  // mix of 200 at full coverage and 0 at none gives 100, but weighed it stays 200.
  const bool weighs =
      mapping_.mixesPixels && coverage && mode_ != ImageMode::kIndexed && channels.Depth() == 8;
  const PixelBufferRef weights = weighs ? coverage->CloneRect(source_) : nullptr;
  const ChannelMask colors = CompositeMaskForMode(mode_);
  for (const int slot : SlotsInMask(channels.PresenceMask())) {
    // A blend of two indexes would name an unrelated colour, so they are only picked.
    const bool holdsIndexes = mode_ == ImageMode::kIndexed && slot == 0;
    const Interpolation interpolation =
        holdsIndexes ? Interpolation::kNearest : GetPreferences().interpolation;
    const bool isColor = (colors & ChannelMaskBit(slot)) != 0;
    // Channel and weights are both cut to the source rectangle, so that their pixels correspond.
    // Transparency itself goes unweighed.
    channels[slot] =
        Map(*channels[slot]->CloneRect(source_), {interpolation, std::nullopt}, isColor ? weights : nullptr)
            ->CloneRect(kept);
  }
  return channels;
}

PixelBufferRef ChannelMapper::Map(const TPixelBuffer& from, SourceSampling sampling,
                                  const PixelBufferRef& weights) {
  // Every call uses up one step, so stepCount_ must allow one for each mask and each channel
  // present.
  const auto step = BeginProgressStep(step_++, stepCount_);
  PixelBufferRef to = NewPixelBuffer(mapping_.destination, from.Depth());
  const auto transfer = [&](const TPixelBuffer& source, TPixelBuffer& destination) {
    mapping_.transfer(source, destination, sampling);
  };
  TransformWeighed(from, weights, *to, transfer);
  return to;
}
