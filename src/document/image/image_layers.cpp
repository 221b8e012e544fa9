// The part of TImageData that keeps the layers.

#include <algorithm>
#include <utility>

#include "core/failure.h"
#include "document/image/image_data.h"

// Holds the list of layers together with the flat image that stands in for it when the list is
// empty. A flat image has its colours in channels_ and counts as one visible, opaque layer at
// index 0; once there are layers, the colours are theirs and those slots of channels_ are null.
// AddLayer and ExchangeLayerList go from one state to the other by swapping a whole LayerStack, so
// that layers_, targetLayer_ and channels_ change together.
int TImageData::CountLayers() const {
  return HasNoLayers() ? 1 : static_cast<int>(layers_.size());
}

LayerRef TImageData::GetLayerRef(int index) const {
  return HasLayer(index) ? layers_[index].layer : nullptr;
}

std::optional<int> TImageData::FindLayerIndex(const TLayer& layer) const {
  for (int index = 0; HasLayer(index); ++index) {
    if (layers_[index].layer.Get() == &layer) return index;
  }
  return std::nullopt;
}

std::string TImageData::GetLayerName(int index) const {
  if (HasLayer(index) && !layers_[index].layer->info.name.empty()) return layers_[index].layer->info.name;
  // The number is the index itself above an opaque bottom layer and one more otherwise: index 2
  // gives 2 or 3. A negative index counts as 0.
  return DefaultLayerName(std::max(index, 0) + (IsLayerOpaque(0) ? 0 : 1));
}

ChannelSet TImageData::GetLayerChannels(int layer) const {
  if (layer == kMergedLayer || (layer == 0 && HasNoLayers())) return GetMergedChannels();
  if (!HasLayer(layer)) return {};
  ChannelSet channels = layers_[layer].layer->channels;
  channels[MaskSlot()] = layers_[layer].layer->mask;
  return channels;
}

PixelBufferRef TImageData::GetLayerChannelRef(int layer, int slot) const {
  if (slot < 0 || slot >= kChannelSlots) return nullptr;
  if (!HasLayer(layer)) return GetLayerChannels(layer)[slot];
  const TLayer& owner = *layers_[layer].layer;
  return slot == MaskSlot() ? owner.mask : owner.channels[slot];
}

bool TImageData::IsLayerVisible(int index) const {
  return HasNoLayers() || (HasLayer(index) && layers_[index].layer->visible);
}

bool TImageData::IsLayerGrouped(int index) const {
  return HasLayer(index) && layers_[index].IsGrouped();
}

bool TImageData::IsLayerOpaque(int index) const {
  if (HasNoLayers()) return true;
  const LayerRef layer = GetLayerRef(index);
  return layer && layer->IsPlain() && !layer->HasMask();
}

bool TImageData::AllVisibleLayersTransparent() const {
  const auto hidesAll = [](const LayerEntry& entry) {
    return entry.layer->visible && entry.layer->IsPlain() && !entry.IsGrouped();
  };
  return !HasNoLayers() && std::ranges::none_of(layers_, hidesAll);
}

bool TImageData::LayersShareGroup(int first, int second) const {
  if (!HasLayer(first) || !HasLayer(second)) return false;
  const auto groupOf = [](const LayerEntry& entry) { return entry.layer->linkGroup; };
  const int16_t group = groupOf(layers_[first]);
  if (group == 0) return false;
  // A layer shares a group with itself only when another layer has the same number, so a lone
  // layer with linkGroup 3 gives false.
  return first == second ? std::ranges::count(layers_, group, groupOf) > 1
                         : groupOf(layers_[second]) == group;
}

bool TImageData::TargetHasMask() const {
  return !HasNoLayers() && GetTargetLayerRef()->HasMask();
}

bool TImageData::TargetHasTransparency() const {
  return !HasNoLayers() && GetTargetLayerRef()->HasTransparency();
}

bool TImageData::TargetKeepsTransparency() const {
  return HasNoLayers() || GetTargetLayerRef()->KeepsTransparency();
}

PixelBufferRef TImageData::TargetTransparencyForMask(ChannelMask edited) const {
  // Null as well when `edited` lacks even one channel of LayerChannelMask.
  if (TargetKeepsTransparency() || (LayerChannelMask() & ~edited) != 0) return nullptr;
  return GetChannelRef(kTransparencySlot);
}

void TImageData::SetTargetLayer(int index) {
  if (index < 0 || index >= CountLayers()) FailProgramError();
  targetLayer_ = index;
}

void TImageData::SetLayerGrouped(int index, Grouping grouping) {
  if (!HasLayer(index)) FailProgramError();
  layers_[index].grouping = grouping;
}

void TImageData::AddLayer(int index, LayerRef layer, Grouping grouping) {
  if (!layer || index < 0 || index > std::ssize(layers_)) FailProgramError();
  // Inserting at or below the target shifts it, so that the same layer stays the target: with
  // target 2, index 2 makes it 3, and index 3 leaves it 2. In a flat image the target stays 0,
  // which is then the new layer.
  LayerStack stack = {layers_, !HasNoLayers() && index <= targetLayer_ ? targetLayer_ + 1 : targetLayer_};
  stack.layers.insert(stack.layers.begin() + index, {std::move(layer), grouping});
  ExchangeLayerList(stack);
}

void TImageData::RemoveLayerAt(int index) {
  // The last layer cannot go: an empty list means a flat image, and channels_ would have no
  // colours for it.
  if (!HasLayer(index) || layers_.size() == 1) FailProgramError();
  layers_.erase(layers_.begin() + index);
  // With target 2, removing layer 1 or 2 makes it 1. Target 0 stays 0, and if that layer went, the
  // one above it becomes the target.
  if (targetLayer_ > 0 && targetLayer_ >= index) --targetLayer_;
}

LayerStack TImageData::GetLayerStack() const {
  LayerStack stack = {layers_, targetLayer_, channels_, flatPlaceInFile_};
  stack.flatColors.KeepMasked(CompositeMaskForMode(layout_.mode));
  return stack;
}

void TImageData::ExchangeLayerList(LayerStack& other) {
  const bool isFlat = other.layers.empty();
  const bool isValid = isFlat ? other.target == 0 && other.flatColors[0]
                              : other.target >= 0 && other.target < std::ssize(other.layers);
  // This comes before any member changes. A flat stack needs target 0 and a first colour channel,
  // a layered one a target within its list.
  if (!isValid) FailProgramError();

  // Taken before the members are overwritten and handed back in `other`, so a second call with the
  // same stack brings back the layers, the target and the flat colours.
  LayerStack former = GetLayerStack();
  for (const int slot : SlotsInMask(CompositeMaskForMode(layout_.mode))) {
    channels_[slot] = isFlat ? other.flatColors[slot] : nullptr;
  }
  channels_.KeepMasked(ChannelMaskOfFirst(layout_.channelCount));
  layers_ = std::move(other.layers);
  targetLayer_ = other.target;
  flatPlaceInFile_ = other.flatPlaceInFile;
  other = std::move(former);
  if (isFlat) merged_ = {};
}

void TImageData::RememberPlacesInFile() {
  flatPlaceInFile_ = kMergedLayer;
  for (int index = 0; HasLayer(index); ++index) layers_[index].layer->placeInFile = index;
}

int TImageData::TargetPlaceInFile() const {
  return HasNoLayers() ? flatPlaceInFile_ : GetTargetLayerRef()->placeInFile;
}
