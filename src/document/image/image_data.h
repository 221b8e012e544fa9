#pragma once

#include <vector>

#include "core/counted.h"
#include "document/image/layer.h"
#include "pixels/channel_set.h"

// What the channels of an image are.
struct ChannelLayout {
  ImageMode mode = ImageMode::kGreyscale;
  int depth = 8;
  int channelCount = 1;  // colour and alpha channels

  friend bool operator==(const ChannelLayout&, const ChannelLayout&) = default;
};

// The value of a colour channel where the image is white. Not for bitmaps and indexed images.
constexpr uint8_t WhiteInChannel(ImageMode mode, int slot) {
  return mode == ImageMode::kLab && slot > 0 ? 128 : 255;
}

// Stands for the merged image where a layer's index is asked for.
inline constexpr int kMergedLayer = -1;

// The pixels of a document. A command that changes the whole image fills a second one and exchanges the two.
//
// A flat image has its channels in its own slots. In a layered one, the colour channels and the transparency
// belong to the layers, and the slot after the last channel is the target layer's mask. What is not there,
// also by a bad index, is answered as a null reference.
class TImageData : public TCountedObject {
public:
  // Without channels.
  TImageData(const LongRect& bounds, const ChannelLayout& layout) : bounds_(bounds), layout_(layout) {}

  const LongRect& Bounds() const { return bounds_; }
  const ChannelLayout& Layout() const { return layout_; }

  // With the same layers and kinds of channels, whose tiles are undefined.
  TCountedRef<TImageData> CloneEmpty(const LongRect& bounds) const;
  // With the same pixels, which cost no memory until one of the two is changed.
  TCountedRef<TImageData> Clone() const;

  // The channels that edits go to

  PixelBufferRef GetChannelRef(int slot) const;
  void SetChannelRef(int slot, PixelBufferRef channel);
  ChannelSet GetChannels() const;
  void SetChannels(const ChannelSet& channels);
  void ExchangeChannels(ChannelSet& channels);
  // Those that belong to no layer: all of a flat image.
  ChannelSet GetAlphaChannels() const;
  // For the document, which moves the channels' records with them. A layered image keeps its colour slots.
  void InsertChannelSlot(int slot, PixelBufferRef channel);
  void RemoveChannelSlot(int slot);
  void MoveChannelSlot(int from, int to);

  // The merged image

  // False where the image is flat or one layer is all that shows.
  bool NeedsMerge() const;
  // Only to be read. Without a transparency where it is opaque. Each call merges anew.
  ChannelSet GetMergedChannels() const;

  // Layers, the bottom one first. A flat image counts as one that is visible and opaque.

  bool HasNoLayers() const { return layers_.empty(); }
  int CountLayers() const;
  // 0 for a flat image.
  int CountLayerColorChannels() const;
  LayerRef GetLayerRef(int index) const;
  PixelBufferRef GetLayerChannelRef(int layer, int slot) const;
  int GetTargetLayer() const { return targetLayer_; }
  void SetTargetLayer(int index);
  LayerRef GetTargetLayerRef() const { return GetLayerRef(targetLayer_); }
  bool IsLayerVisible(int index) const;
  bool IsLayerGrouped(int index) const;
  bool IsLayerOpaque(int index) const;
  bool AllVisibleLayersTransparent() const;
  bool TargetHasMask() const;
  bool TargetHasTransparency() const;

  enum class Grouping { kAlone, kWithLayerBelow };
  // The first layer takes the place of a flat image's colour channels. The target stays the same layer.
  void AddLayer(int index, LayerRef layer, Grouping grouping = Grouping::kAlone);

private:
  struct LayerEntry {
    bool IsVisible() const { return layer->visible; }

    LayerRef layer;
    Grouping grouping;
  };

  bool IsLayerSlot(int slot) const;
  void RequireOwnSlot(int slot, int end) const;
  bool HasLayer(int index) const { return index >= 0 && index < std::ssize(layers_); }

  LongRect bounds_;
  ChannelLayout layout_;
  ChannelSet channels_;
  std::vector<LayerEntry> layers_;
  int targetLayer_ = 0;
};

using ImageDataRef = TCountedRef<TImageData>;
