/*
 * Weakens an area mask by how far pixel values lie inside the ranges set for a blend.
 * MultiplyByRanges pairs each range with its channels in the source and the destination, and stops
 * once the mask reports itself empty. MultiplyByRange then multiplies the weights in, as a single
 * value where the tile allows it and otherwise through a table of all 256 weights.
 */
#include "compositing/blend_ranges.h"

#include <algorithm>
#include <vector>

#include "pixels/rows/coverage_rows.h"

namespace {

// One channel, or those of a brightness.
using RangeChannels = std::vector<const TPixelBuffer*>;

// Gives all of the wanted channels or none; an empty list means that the range restricts nothing.
RangeChannels RangeChannelsOf(const ChannelSet& channels, ChannelMask slots) {
  ChannelSet chosen = channels;
  chosen.KeepMasked(slots);
  return chosen.PresenceMask() == slots ? chosen.PresentBuffers() : RangeChannels();
}

bool MultiplyByRange(TAreaMask& mask, const BlendRange& range, const RangeChannels& channels,
                     const TPixelBuffer* transparency) {
  const LongRect& area = mask.Area();
  // A missing transparency counts as full coverage. With a coverage of 0 the range has nothing to
  // judge, so the mask stays.
  const std::optional<uint8_t> coverage = transparency ? UniformValueAt(*transparency, area) : 255;
  if (range.IsIdentity() || channels.empty() || coverage == 0) return true;
  // One weight is enough only for a single channel of one value under full coverage; a partial
  // coverage still has to be worked in by rows.
  if (const auto value = UniformValueAt(*channels[0], area);
      value && channels.size() == 1 && coverage == 255) {
    return mask.MultiplyByValue(BlendRangeWeight(range, *value));
  }

  MapTable weights;
  for (int value = 0; value < 256; ++value) weights[value] = BlendRangeWeight(range, uint8_t(value));
  // The locks stay until the rows are scaled, since the planes point into the tiles they hold.
  std::vector<TTileReadLock> locks;
  std::vector<ConstPlane> planes;
  for (const TPixelBuffer* channel : channels) {
    planes.push_back(locks.emplace_back(*channel, area.TopLeft()).Pixels());
  }
  const ConstPlane through =
      coverage == 255 ? ConstPlane{} : locks.emplace_back(*transparency, area.TopLeft()).Pixels();
  rows::ScaleCoverageByTable(planes, mask.Materialize(), through, area.Size(), weights);
  return true;
}

}  // namespace

uint8_t BlendRangeWeight(const BlendRange& range, uint8_t value) {
  const auto [riseStart, riseEnd] = std::minmax(range.lowA, range.lowB);
  const auto [fallStart, fallEnd] = std::minmax(range.highA, range.highB);
  // With lows of 50 and 99, a value of 74 gives 25 * 255 / 50 = 127, 49 gives 0 and 99 gives 255.
  // The added 1 keeps the divisor above 0 when both ends are equal, which makes a hard step.
  const int rising = std::clamp((value - riseStart + 1) * 255 / (riseEnd - riseStart + 1), 0, 255);
  const int falling = std::clamp((fallEnd + 1 - value) * 255 / (fallEnd + 1 - fallStart), 0, 255);
  // If the fall ends before the rise starts, the band is turned inside out: with highs at 50 and
  // lows at 200, values up to 50 and from 200 count fully and 100 not at all.
  return static_cast<uint8_t>(fallEnd < riseStart ? std::max(rising, falling) : std::min(rising, falling));
}

bool MultiplyByRanges(TAreaMask& mask, const BlendRanges& ranges, const ChannelSet& source,
                      const ChannelSet& destination, ImageMode mode) {
  if (ranges.IsIdentity()) return true;
  const auto multiply = [&](const BlendRangePair& pair, ChannelMask slots) {
    const RangeChannels own = RangeChannelsOf(source, slots);
    // A source without these channels skips the whole pair, the destination's range included.
    return own.empty() || (MultiplyByRange(mask, pair.source, own, nullptr) &&
                           MultiplyByRange(mask, pair.destination, RangeChannelsOf(destination, slots),
                                           destination[kTransparencySlot].Get()));
  };

  const int colorCount = ColorChannelCountForMode(mode);
  const int first = source.FirstPresentIndex();
  if (first >= colorCount)
    return first >= kTransparencySlot || multiply(ranges.channels[0], ChannelMaskBit(first));
  // Values in these modes are not shades, so ranges do not apply to them.
  if (mode == ImageMode::kBitmap || mode == ImageMode::kIndexed) return true;
  for (int slot = 0; slot < colorCount; ++slot) {
    if (!multiply(ranges.channels[slot], ChannelMaskBit(slot))) return false;
  }
  const bool hasBrightness = mode == ImageMode::kRGB || mode == ImageMode::kCMYK;
  // The brightness range comes on top of those of the single channels.
  return !hasBrightness || multiply(ranges.brightness, CompositeMaskForMode(mode));
}
