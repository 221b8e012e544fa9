/*
 * Caches the merged layers in tiles and merges those that are missing when they are asked for.
 * Build and Version first compare the plan and the change counts of its channels with the
 * remembered ones, and start afresh on a difference.
 */
#include "document/image/merged_image.h"

#include <atomic>

#include "core/scope_guard.h"
#include "pixels/tile_iterator.h"

namespace {

std::vector<uint64_t> ChangeCountsOf(const MergePlan& plan) {
  std::vector<uint64_t> counts;
  for (const TPixelBuffer* channel : plan.Channels()) counts.push_back(channel->ChangeCount());
  return counts;
}

// One counter serves all merged images, so two of them can't come to share a version.
uint64_t NextMergedVersion() {
  static std::atomic<uint64_t> last = 0;
  return ++last;
}

}  // namespace

ChannelSet TMergedImage::Build(const MergePlan& plan, const LongRect& rect, Progress progress) {
  Follow(plan);
  if (!channels_[0]) {
    channels_ = ChannelSet::Allocate(CompositeMaskForMode(plan.mode) | ChannelMaskBit(kTransparencySlot),
                                     plan.bounds);
  }
  // While progress is shown, a window that is painted may come here again.
  const ChannelSet merged = channels_;

  std::vector<LongRect> missing;
  for (const LongRect& tile : TTileIterator(*merged[0], merged[0]->AlignRectToTiles(rect))) {
    if (!merged[0]->IsTileDefined(tile.TopLeft())) missing.push_back(tile);
  }
  ForEachPieceInParallel(missing, progress, [&](const LongRect& tile) {
    // A defined tile in the first channel counts as done, so after a failure it must go, or
    // half-merged pixels would be taken for valid.
    ScopeExit dropHalfMade([&] { merged[0]->DiscardTilesInRect(tile); });
    MergeTile(plan, merged, tile);
    dropHalfMade.Dismiss();
  });
  return merged;
}

void TMergedImage::Invalidate(const MergePlan& plan, const LongRect& rect) {
  if (plan != plan_) return Follow(plan);
  // Taking over the new counts keeps the next Follow from dropping every tile for a change already
  // reported here.
  changeCounts_ = ChangeCountsOf(plan);
  version_ = NextMergedVersion();
  if (channels_[0]) channels_[0]->DiscardTilesInRect(channels_[0]->AlignRectToTiles(rect));
}

uint64_t TMergedImage::Version(const MergePlan& plan) {
  Follow(plan);
  return version_;
}

void TMergedImage::Follow(const MergePlan& plan) {
  std::vector<uint64_t> counts = ChangeCountsOf(plan);
  if (plan == plan_ && counts == changeCounts_) return;
  plan_ = plan;
  changeCounts_ = std::move(counts);
  channels_.Clear();
  version_ = NextMergedVersion();
}
