/*
 * Turns a list of layers into a plan of groups and merges one tile at a time by it. MergePlan::For
 * leaves out what can't show; MergeTile then finds the lowest group that matters for the tile and
 * composites upwards from there. Grouped layers are first laid on a copy of their base's colours,
 * and the result goes through the base's own mask, opacity and blend mode.
 */
#include "document/image/merging.h"

#include <algorithm>

#include "compositing/compositor.h"
#include "document/image/image_data.h"
#include "pixels/tile_iterator.h"

namespace {

using Step = MergePlan::Step;

Step StepFor(const TLayer& layer) {
  Step step = {.colors = layer.channels,
               .transparency = layer.channels[kTransparencySlot],
               .mask = layer.HasActiveMask() ? layer.mask : nullptr,
               .invertMask = layer.maskInverted ? Invert::kYes : Invert::kNo,
               .info = layer.info};
  // The transparency weighs the colours and isn't composited as one of them, so it is held apart.
  step.colors[kTransparencySlot].Clear();
  // Plans are compared to see whether the image has changed, and a new name must not count as a
  // change.
  step.info.name.clear();
  return step;
}

// A tile of mixed transparency doesn't pass, nor does a layer with an active mask, whatever the
// mask holds.
bool HidesAllBelow(const Step& step, const LongRect& tile) {
  return step.info.IsNormal() && !step.mask &&
         (!step.transparency || step.transparency->GetFillValue(tile) == 255);
}

bool IsAbsentFrom(const Step& step, const LongRect& tile) {
  // An inverted mask hides where it is 255, a plain one where it is 0.
  const uint8_t hiding = step.invertMask == Invert::kYes ? 255 : 0;
  return (step.transparency && step.transparency->GetFillValue(tile) == 0) ||
         (step.mask && step.mask->GetFillValue(tile) == hiding);
}

void CompositeStep(const Step& step, const ChannelSet& colors, const ChannelSet& destination, ImageMode mode,
                   const LongRect& tile) {
  std::vector<const TPixelBuffer*> involved = colors.PresentBuffers();
  involved.insert(involved.end(), {step.transparency.Get(), step.mask.Get()});
  for (const LongRect& area : TTileIterator(involved, tile)) {
    TAreaMask mask(area);
    // Opacity, transparency and mask are multiplied into one coverage, and an area that the mask
    // leaves empty is skipped.
    mask.MultiplyByValue(step.info.opacity);
    mask.MultiplyByChannel(step.transparency.Get());
    if (!mask.MultiplyByChannel(step.mask.Get(), step.invertMask)) continue;
    // Dissolve has to see the complete coverage, so it comes after the mask.
    if (step.info.blendMode == BlendMode::kDissolve) mask.Dissolve();
    if (!MultiplyByRanges(mask, step.info.ranges, colors, destination, mode)) continue;
    CompositeChannels(colors, destination, {step.info.blendMode, mode}, mask);
  }
}

// The grouped layers change the colours of their base, and so show only where it does.
ChannelSet ColorsOfGroup(const MergePlan::Group& group, const TPixelBuffer& model, ImageMode mode,
                         const LongRect& tile) {
  ChannelSet colors;
  for (const int slot : SlotsInMask(group.base.colors.PresenceMask())) {
    // Compositing writes into its destination, so the base is copied lest the layer's own pixels
    // change.
    colors[slot] = NewChannelBufferLike(tile, model);
    group.base.colors[slot]->CopyToRect(*colors[slot], tile);
  }
  for (const Step& step : group.clipped) CompositeStep(step, step.colors, colors, mode, tile);
  return colors;
}

}  // namespace

MergePlan MergePlan::For(const TLayerList& layers, const LongRect& bounds, ImageMode mode) {
  MergePlan plan = {.bounds = bounds, .mode = mode, .groups = {}};
  bool baseShows = false;
  for (const LayerEntry& entry : layers) {
    const bool shows = entry.layer->visible && entry.layer->info.opacity > 0;
    // The lowest layer has nothing to be grouped with, so it counts as a base even if it is marked
    // as grouped.
    if (!entry.IsGrouped() || &entry == &layers.front()) {
      baseShows = shows;
      if (shows) plan.groups.push_back({StepFor(*entry.layer), {}});
    } else if (shows && baseShows) {
      // `baseShows` also ensures that the last group is this layer's own; under a hidden base it
      // would be an earlier one, or none.
      plan.groups.back().clipped.push_back(StepFor(*entry.layer));
    }
  }
  return plan;
}

std::vector<const TPixelBuffer*> MergePlan::Channels() const {
  std::vector<const TPixelBuffer*> channels;
  const auto add = [&](const Step& step) {
    for (const TPixelBuffer* channel : step.colors.PresentBuffers()) channels.push_back(channel);
    channels.insert(channels.end(), {step.transparency.Get(), step.mask.Get()});
  };
  for (const Group& group : groups) {
    add(group.base);
    std::ranges::for_each(group.clipped, add);
  }
  // Layers without transparency or an active mask add null pointers above.
  std::erase(channels, nullptr);
  return channels;
}

void MergeTile(const MergePlan& plan, const ChannelSet& merged, const LongRect& tile) {
  // The tile starts as white and fully transparent, and stays so if no group shows in it.
  for (const int slot : SlotsInMask(merged.PresenceMask())) {
    merged[slot]->FillRect(tile, slot == kTransparencySlot ? 0 : WhiteInChannel(plan.mode, slot));
  }

  size_t first = plan.groups.size();
  // Looks from the top down for a base that hides the rest. If the second of three groups does,
  // `first` goes from 3 to 2 to 1, and groups 1 and 2 are composited; if none does, it ends at 0.
  while (first > 0 && !HidesAllBelow(plan.groups[--first].base, tile)) {
  }
  for (const MergePlan::Group& group : std::span(plan.groups).subspan(first)) {
    if (IsAbsentFrom(group.base, tile)) continue;
    if (group.clipped.empty()) {
      CompositeStep(group.base, group.base.colors, merged, plan.mode, tile);
    } else {
      CompositeStep(group.base, ColorsOfGroup(group, *merged[0], plan.mode, tile), merged, plan.mode, tile);
    }
  }
}
