/*
 * Answers each channel slot from the place that owns it: the image's own channels_, or the target
 * layer for colours, mask and transparency once there are layers. GetChannelRef and SetChannelRef
 * decide this through IsLayerSlot, and the set and exchange methods are built on them. Merged
 * colours come from the cache merged_, or straight from a layer that shows alone. A floating image
 * lies composited in the edited channels, while floating_.under keeps the pixels it covers; these
 * share one slot numbering, so slot moves reach them too.
 */
#include "document/image/image_data.h"

#include <algorithm>
#include <utility>

#include "core/failure.h"

ImageDataRef TImageData::CloneEmpty(const LongRect& bounds) const {
  auto clone = MakeCounted<TImageData>(bounds, layout_);
  clone->channels_ = ChannelSet::Allocate(channels_.PresenceMask(), bounds, layout_.depth);
  for (const auto& [layer, grouping] : layers_)
    clone->layers_.push_back({layer->CloneEmpty(bounds), grouping});
  clone->targetLayer_ = targetLayer_;
  clone->flatPlaceInFile_ = flatPlaceInFile_;
  return clone;
}

ImageDataRef TImageData::Clone() const {
  auto clone = MakeCounted<TImageData>(bounds_, layout_);
  clone->channels_ = channels_.Clone();
  for (const auto& [layer, grouping] : layers_) clone->layers_.push_back({layer->Clone(), grouping});
  clone->targetLayer_ = targetLayer_;
  clone->flatPlaceInFile_ = flatPlaceInFile_;
  return clone;
}

bool TImageData::IsLayerSlot(int slot) const {
  if (HasNoLayers()) return false;
  // With layers, RGB and 4 channels, slots 0 to 2, 4 (the mask) and the transparency are the
  // layer's, and slot 3 is the image's own.
  return slot < CountLayerColorChannels() || slot == layout_.channelCount || slot == kTransparencySlot;
}

PixelBufferRef TImageData::GetChannelRef(int slot) const {
  if (slot < 0 || slot >= kChannelSlots) return nullptr;
  return IsLayerSlot(slot) ? GetLayerChannelRef(targetLayer_, slot) : channels_[slot];
}

void TImageData::SetChannelRef(int slot, PixelBufferRef channel) {
  // The slot must be in range here, and a layer slot needs a target layer to write to.
  if (!IsLayerSlot(slot)) {
    channels_[slot] = std::move(channel);
  } else if (slot == layout_.channelCount) {
    GetTargetLayerRef()->mask = std::move(channel);
  } else {
    GetTargetLayerRef()->channels[slot] = std::move(channel);
  }
}

ChannelSet TImageData::GetChannels() const {
  ChannelSet channels;
  for (int slot = 0; slot < kChannelSlots; ++slot) channels[slot] = GetChannelRef(slot);
  return channels;
}

void TImageData::SetChannels(const ChannelSet& channels) {
  for (int slot = 0; slot < kChannelSlots; ++slot) SetChannelRef(slot, channels[slot]);
}

void TImageData::ExchangeChannels(ChannelSet& channels) {
  // GetChannels runs before SetChannels writes, so the caller ends up with the former channels.
  SetChannels(std::exchange(channels, GetChannels()));
}

void TImageData::ExchangeNonEmptyChannels(ChannelSet& channels) {
  for (const int slot : SlotsInMask(channels.PresenceMask())) {
    SetChannelRef(slot, std::exchange(channels[slot], GetChannelRef(slot)));
  }
}

void TImageData::RequireOwnSlot(int slot, int end) const {
  if (slot < CountLayerColorChannels() || slot >= end) FailProgramError();
}

void TImageData::InsertChannelSlot(int slot, PixelBufferRef channel) {
  // One past the last channel is allowed, which appends; a colour slot of a layered image is not.
  RequireOwnSlot(slot, layout_.channelCount + 1);
  channels_.InsertAt(slot, std::move(channel));
  MoveFloatingSlots([=](ChannelSet& set) { set.InsertAt(slot, nullptr); });
  // The mask's slot number follows the count, so it moves up by one while the mask itself stays in
  // the layer.
  ++layout_.channelCount;
}

void TImageData::RemoveChannelSlot(int slot) {
  RequireOwnSlot(slot, layout_.channelCount);
  channels_.RemoveAt(slot);
  MoveFloatingSlots([=](ChannelSet& set) { set.RemoveAt(slot); });
  --layout_.channelCount;
}

void TImageData::MoveChannelSlot(int from, int to) {
  RequireOwnSlot(from, layout_.channelCount);
  RequireOwnSlot(to, layout_.channelCount);
  channels_.MoveSlot(from, to);
  MoveFloatingSlots([=](ChannelSet& set) { set.MoveSlot(from, to); });
}

const TLayer* TImageData::OnlyLayerThatShows() const {
  const auto isVisible = [](const LayerEntry& entry) { return entry.layer->visible; };
  if (std::ranges::count_if(layers_, isVisible) != 1) return nullptr;
  const LayerEntry& entry = *std::ranges::find_if(layers_, isVisible);
  return entry.layer->ShowsAsItIs() && !entry.IsGrouped() ? entry.layer.Get() : nullptr;
}

bool TImageData::NeedsMerge() const {
  return !HasNoLayers() && !OnlyLayerThatShows();
}

ChannelSet TImageData::GetMergedChannels(const LongRect& rect, Progress progress) const {
  ChannelSet channels = GetChannels();
  if (!NeedsMerge()) merged_ = {};
  if (HasNoLayers()) return channels;
  const ChannelSet merged =
      NeedsMerge() ? merged_.Build(Plan(), rect, progress) : OnlyLayerThatShows()->channels;
  // Alpha channels and the mask keep what GetChannels gave.
  for (int slot = 0; slot < CountLayerColorChannels(); ++slot) channels[slot] = merged[slot];
  channels[kTransparencySlot] = AllVisibleLayersTransparent() ? merged[kTransparencySlot] : nullptr;
  return channels;
}

void TImageData::InvalidateCompositeRect(const LongRect& rect) {
  if (NeedsMerge()) {
    merged_.Invalidate(Plan(), rect);
  } else {
    merged_ = {};
  }
}

uint64_t TImageData::MergedVersion() const {
  return merged_.Version(Plan());
}

void TImageData::MoveFloatingSlots(const std::function<void(ChannelSet&)>& move) {
  if (!floating_.image) return;
  move(floating_.image->channels);
  move(floating_.under);
}

bool TImageData::FloatingOverhangs() const {
  const LayerRef target = GetTargetLayerRef();
  return floating_.image && target && WillOverhang(*target, *floating_.image, layout_.mode);
}

void TImageData::SwapFloating(FloatingImageRef& other, Progress progress) {
  const ChannelSet channels = GetChannels();
  const ChannelMask oldSlots = floating_.under.PresenceMask();
  ChannelMask newSlots = other ? other->channels.PresenceMask() & ChannelMaskOfFirst(kTransparencySlot) : 0;
  // The transparency is included only if the floating image fills all the layer's colour slots;
  // one that fills just slots 0 and 1 of RGB leaves it alone.
  if (other && (LayerChannelMask() & ~newSlots) == 0) newSlots |= ChannelMaskBit(kTransparencySlot);

  ChannelSet result = channels;
  result.KeepMasked(oldSlots | newSlots);
  // The work is done on copies, so a failure while compositing leaves the channels and floating_
  // as they were.
  result = result.Clone();
  // The old image is taken off first, so that the new state's under holds the pixels without it.
  for (const int slot : SlotsInMask(oldSlots))
    result[slot]->TakeTilesOf(*floating_.under[slot], floating_.changed);

  FloatingState state = {.image = other};
  if (other) {
    ChannelSet destination = result;
    destination.KeepMasked(newSlots);
    state.under = destination.Clone();
    state.changed = IntersectLongRects(other->CoveredRect(), bounds_);
    other->CompositeInto(destination, layout_.mode, state.changed, progress);
  }

  // floating_ still describes the old image here: its area gets the restored pixels, the new area
  // the composited ones.
  for (const int slot : SlotsInMask(result.PresenceMask())) {
    channels[slot]->TakeTilesOf(*result[slot], floating_.changed);
    channels[slot]->TakeTilesOf(*result[slot], state.changed);
  }
  other = std::exchange(floating_, std::move(state)).image;
}

void TImageData::CompositeFloating(const LongRect& rect) {
  const LongRect area = IntersectLongRects(rect, floating_.changed);
  if (area.IsEmpty()) return;
  // Starts from the covered pixels, since laying it on the present ones would composite it twice.
  const ChannelSet result = floating_.under.Clone();
  // Whole tiles, since that is what is taken over.
  floating_.image->CompositeInto(result, layout_.mode, result.FirstPresent()->AlignRectToTiles(area));
  for (const int slot : SlotsInMask(result.PresenceMask()))
    GetChannelRef(slot)->TakeTilesOf(*result[slot], area);
}
