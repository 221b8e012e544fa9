/*
 * Fills masked-out pixels with nearby colours in two passes, along the columns and then along the
 * rows. The first leaves its strengths in a copy of the mask, and the second goes on from them.
 * Only the bounds of the mask's content are treated this way; the rest repeats the outermost
 * pixels afterwards. Bands run in parallel, each with its own planes in memory.
 */
#include "commands/layers/transparency.h"

#include <algorithm>
#include <bit>
#include <thread>
#include <vector>

#include "commands/layers/rows/spread_rows.h"
#include "foundation/progress/progress.h"
#include "pixels/flat_buffer.h"
#include "pixels/store/virtual_memory.h"
#include "pixels/tile_iterator.h"

namespace {

std::vector<int> SpreadSlots(const ChannelSet& channels) {
  return SlotsInMask(channels.PresenceMask() & ~ChannelMaskBit(kTransparencySlot));
}

// Each core holds two planes of a band, and half of the memory is left for tiles.
int SpreadBandThickness(int32_t length) {
  constexpr int64_t kThickest = 256;
  const int64_t cores = std::max(1u, std::thread::hardware_concurrency());
  // Two planes in half of the memory make a quarter for each. With 1 GiB free and 8 cores a plane
  // gets 32 MiB; at a length of 200000 that allows 167, rounded down to 128. The length must not
  // be 0.
  const int64_t planeBytes = TVirtualMemory::Current()->GetFreeVMMemory() / 4 / cores;
  return static_cast<int>(std::bit_floor<uint64_t>(std::clamp<int64_t>(planeBytes / length, 1, kThickest)));
}

// Horizontal bands are turned in memory, so that one routine serves both ways.
void SpreadInBand(TPixelBuffer& mask, const ChannelSet& channels, const LongRect& band, Orientation along) {
  // A band of one value has either no gaps or no colours to fill them with.
  if (mask.GetFillValue(band)) return;
  const bool isTurned = along == Orientation::kHorizontal;
  const LongPoint size = isTurned ? LongPoint{band.Width(), band.Height()} : band.Size();
  const TFlatPixelBuffer strengths(LongRect::OfSize(size));
  const TFlatPixelBuffer colors(LongRect::OfSize(size));
  const auto asInBand = [&](const TFlatPixelBuffer& flat) {
    return isTurned ? flat.Pixels().Transposed() : flat.Pixels();
  };
  for (const int slot : SpreadSlots(channels)) {
    // Loaded anew for each channel, because the spreading changes the strengths.
    LoadPlaneFromPixelBuffer(mask, band, asInBand(strengths));
    LoadPlaneFromPixelBuffer(*channels[slot], band, asInBand(colors));
    rows::SpreadAlongColumns(strengths.Pixels(), colors.Pixels(), size);
    StorePlaneInPixelBuffer(*channels[slot], band, asInBand(colors));
  }
  // Stored only now: inside the loop, it would give the next channel a mask that has been spread
  // already.
  StorePlaneInPixelBuffer(mask, band, asInBand(strengths));
}

}  // namespace

bool SpreadColors(const TPixelBuffer& mask, const ChannelSet& channels) {
  const std::vector<int> slots = SpreadSlots(channels);
  if (slots.empty()) return true;
  const LongRect content = mask.GetContentBoundsInRect(channels.Bounds(), 0);
  if (content.IsEmpty()) return false;

  const PixelBufferRef strengths = mask.Clone();
  // After the first pass a column with a 255 in it is full, so each row of the content has
  // something to spread in the second.
  for (const Orientation along : {Orientation::kVertical, Orientation::kHorizontal}) {
    const auto part = BeginProgressPart(along == Orientation::kVertical ? 0.4 : 0.8);
    const int thickness = SpreadBandThickness(content.Extent(along));
    ForEachPieceInParallel(TBandIterator(*channels[slots.front()], content, thickness, along),
                           Progress::kShown,
                           [&](const LongRect& band) { SpreadInBand(*strengths, channels, band, along); });
  }
  for (int i = 0; i < std::ssize(slots); ++i) {
    const auto step = BeginProgressStep(i, std::ssize(slots));
    ExtendChannelEdges(*channels[slots[i]], content);
  }
  return true;
}

bool BleedColorsUnderTransparency(const ChannelSet& channels) {
  if (!channels[kTransparencySlot]) return true;
  MapTable anyCoverage;
  anyCoverage.fill(255);
  // Even a coverage of 1 counts as a colour to keep.
  anyCoverage[0] = 0;
  const PixelBufferRef mask = channels[kTransparencySlot]->Clone();
  mask->MapThroughTable(anyCoverage);
  return SpreadColors(*mask, channels);
}

void ExtendChannelEdges(TPixelBuffer& channel, const LongRect& content) {
  // Threads read this copy while others store into the channel; its bounds make all beyond the
  // content an edge to repeat.
  const PixelBufferRef inner = channel.Clone();
  inner->SetBounds(content);
  ForEachPieceInParallel(TTileIterator(channel, channel.Bounds()), Progress::kShown,
                         [&](const LongRect& tile) {
                           if (content.ContainsRect(tile)) return;
                           TFlatPixelBuffer pixels(tile);
                           pixels.LoadFrom(*inner, {OutsideMode::kRepeatEdge});
                           pixels.StoreInto(channel);
                         });
}
