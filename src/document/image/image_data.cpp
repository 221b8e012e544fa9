#include "document/image/image_data.h"

#include <algorithm>
#include <utility>

#include "core/failure.h"
#include "document/image/merging.h"

ImageDataRef TImageData::CloneEmpty(const LongRect& bounds) const {
  auto clone = MakeCounted<TImageData>(bounds, layout_);
  clone->channels_ = ChannelSet::Allocate(channels_.PresenceMask(), bounds, layout_.depth);
  for (const auto& [layer, grouping] : layers_)
    clone->layers_.push_back({layer->CloneEmpty(bounds), grouping});
  clone->targetLayer_ = targetLayer_;
  return clone;
}

ImageDataRef TImageData::Clone() const {
  auto clone = MakeCounted<TImageData>(bounds_, layout_);
  clone->channels_ = channels_.Clone();
  for (const auto& [layer, grouping] : layers_) clone->layers_.push_back({layer->Clone(), grouping});
  clone->targetLayer_ = targetLayer_;
  return clone;
}

bool TImageData::IsLayerSlot(int slot) const {
  if (HasNoLayers()) return false;
  return slot < CountLayerColorChannels() || slot == layout_.channelCount || slot == kTransparencySlot;
}

PixelBufferRef TImageData::GetChannelRef(int slot) const {
  if (slot < 0 || slot >= kChannelSlots) return nullptr;
  return IsLayerSlot(slot) ? GetLayerChannelRef(targetLayer_, slot) : channels_[slot];
}

void TImageData::SetChannelRef(int slot, PixelBufferRef channel) {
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
  SetChannels(std::exchange(channels, GetChannels()));
}

ChannelSet TImageData::GetAlphaChannels() const {
  return channels_;
}

void TImageData::RequireOwnSlot(int slot, int end) const {
  if (slot < CountLayerColorChannels() || slot >= end) FailProgramError();
}

void TImageData::InsertChannelSlot(int slot, PixelBufferRef channel) {
  RequireOwnSlot(slot, layout_.channelCount + 1);
  channels_.InsertAt(slot, std::move(channel));
  ++layout_.channelCount;
}

void TImageData::RemoveChannelSlot(int slot) {
  RequireOwnSlot(slot, layout_.channelCount);
  channels_.RemoveAt(slot);
  --layout_.channelCount;
}

void TImageData::MoveChannelSlot(int from, int to) {
  RequireOwnSlot(from, layout_.channelCount);
  RequireOwnSlot(to, layout_.channelCount);
  channels_.MoveSlot(from, to);
}

bool TImageData::NeedsMerge() const {
  if (HasNoLayers()) return false;
  if (std::ranges::count_if(layers_, &LayerEntry::IsVisible) != 1) return true;
  const TLayer& layer = *std::ranges::find_if(layers_, &LayerEntry::IsVisible)->layer;
  return !layer.ShowsAsItIs();
}

ChannelSet TImageData::GetMergedChannels() const {
  ChannelSet channels = GetChannels();
  if (HasNoLayers()) return channels;
  const ChannelSet merged = NeedsMerge()
                                ? MergeLayers(*this)
                                : std::ranges::find_if(layers_, &LayerEntry::IsVisible)->layer->channels;
  for (int slot = 0; slot < CountLayerColorChannels(); ++slot) channels[slot] = merged[slot];
  channels[kTransparencySlot] = AllVisibleLayersTransparent() ? merged[kTransparencySlot] : nullptr;
  return channels;
}

int TImageData::CountLayers() const {
  return HasNoLayers() ? 1 : static_cast<int>(layers_.size());
}

int TImageData::CountLayerColorChannels() const {
  return HasNoLayers() ? 0 : CountMaskBits(CompositeMaskForMode(layout_.mode));
}

LayerRef TImageData::GetLayerRef(int index) const {
  return HasLayer(index) ? layers_[index].layer : nullptr;
}

PixelBufferRef TImageData::GetLayerChannelRef(int layer, int slot) const {
  if (slot < 0 || slot >= kChannelSlots) return nullptr;
  if (layer == kMergedLayer || (layer == 0 && HasNoLayers())) return GetMergedChannels()[slot];
  if (!HasLayer(layer)) return nullptr;
  const TLayer& owner = *layers_[layer].layer;
  return slot == layout_.channelCount ? owner.mask : owner.channels[slot];
}

void TImageData::SetTargetLayer(int index) {
  if (index < 0 || index >= CountLayers()) FailProgramError();
  targetLayer_ = index;
}

bool TImageData::IsLayerVisible(int index) const {
  return HasNoLayers() || (HasLayer(index) && layers_[index].layer->visible);
}

bool TImageData::IsLayerGrouped(int index) const {
  return HasLayer(index) && layers_[index].grouping == Grouping::kWithLayerBelow;
}

bool TImageData::IsLayerOpaque(int index) const {
  if (HasNoLayers()) return true;
  const LayerRef layer = GetLayerRef(index);
  return layer && layer->IsPlain() && !layer->HasMask();
}

bool TImageData::AllVisibleLayersTransparent() const {
  const auto hidesAll = [](const LayerEntry& entry) {
    return entry.layer->visible && entry.layer->IsPlain();
  };
  return !HasNoLayers() && std::ranges::none_of(layers_, hidesAll);
}

bool TImageData::TargetHasMask() const {
  return !HasNoLayers() && GetTargetLayerRef()->HasMask();
}

bool TImageData::TargetHasTransparency() const {
  return !HasNoLayers() && GetTargetLayerRef()->HasTransparency();
}

void TImageData::AddLayer(int index, LayerRef layer, Grouping grouping) {
  if (!layer || index < 0 || index > std::ssize(layers_)) FailProgramError();
  const bool wasFlat = HasNoLayers();
  layers_.insert(layers_.begin() + index, {std::move(layer), grouping});
  if (wasFlat) {
    channels_.KeepMasked(ChannelMaskOfFirst(layout_.channelCount) & ~CompositeMaskForMode(layout_.mode));
  } else if (index <= targetLayer_) {
    ++targetLayer_;
  }
}
