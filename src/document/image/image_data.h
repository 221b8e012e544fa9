#pragma once

#include <array>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/counted.h"
#include "document/image/layer.h"
#include "document/image/merged_image.h"
#include "document/selection/floating_image.h"
#include "foundation/geometry/real_geometry.h"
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

// How an image is made up. A layer command changes a copy of this and exchanges the two; so does its Undo.
struct LayerStack {
  TLayerList layers = {};  // none: the image is flat
  int target = 0;
  ChannelSet flatColors = {};  // only of a flat image
  int flatPlaceInFile = kMergedLayer;
};

// A part of the merged image that the user has put by, to fill with.
struct ImageSnapshot {
  LongRect rect;
  ChannelSet channels;
  PixelBufferRef mask;  // null: the whole rectangle
};

// The pixels of a document. A command that changes the whole image fills a second one and exchanges the two.
// Nothing here redraws: that is asked of the document.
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
  // With the same pixels, which cost no memory until one of the two is changed. Nothing floats in it.
  TCountedRef<TImageData> Clone() const;

  // The channels that edits go to

  int MaskSlot() const { return layout_.channelCount; }
  PixelBufferRef GetChannelRef(int slot) const;
  void SetChannelRef(int slot, PixelBufferRef channel);
  ChannelSet GetChannels() const;
  void SetChannels(const ChannelSet& channels);
  void ExchangeChannels(ChannelSet& channels);
  // Only the slots that `channels` fills.
  void ExchangeNonEmptyChannels(ChannelSet& channels);
  // Those that belong to no layer: all of a flat image.
  ChannelSet GetAlphaChannels() const { return channels_; }
  // For the document, which moves the channels' records with them. A layered image keeps its colour slots.
  void InsertChannelSlot(int slot, PixelBufferRef channel);
  void RemoveChannelSlot(int slot);
  void MoveChannelSlot(int from, int to);

  // The merged image

  // False where the image is flat or one layer is all that shows.
  bool NeedsMerge() const;
  // As GetChannels, with the merged colours; without a transparency where they are opaque. They are valid
  // inside `rect` until the next change, and only to be read: a Clone keeps them. Costs by what has changed
  // in `rect`.
  ChannelSet GetMergedChannels(const LongRect& rect, Progress progress = Progress::kSilent) const;
  ChannelSet GetMergedChannels() const { return GetMergedChannels(bounds_); }
  // The layers' pixels have changed, and only there. The document's InvalidateRect calls it.
  void InvalidateCompositeRect(const LongRect& rect);
  // While NeedsMerge is true: differs whenever the merged image may, and from that of any other image.
  uint64_t MergedVersion() const;

  // Layers, the bottom one first. A flat image counts as one that is visible and opaque.

  bool HasNoLayers() const { return layers_.empty(); }
  const TLayerList& Layers() const { return layers_; }
  int CountLayers() const;
  // 0 for a flat image, as is the mask.
  int CountLayerColorChannels() const { return CountMaskBits(LayerChannelMask()); }
  ChannelMask LayerChannelMask() const { return HasNoLayers() ? 0 : CompositeMaskForMode(layout_.mode); }
  LayerRef GetLayerRef(int index) const;
  std::optional<int> FindLayerIndex(const TLayer& layer) const;
  // Never empty.
  std::string GetLayerName(int index) const;
  // The colours, the transparency and, in the mask slot, the mask. Also of kMergedLayer, and of a flat image.
  ChannelSet GetLayerChannels(int layer) const;
  PixelBufferRef GetLayerChannelRef(int layer, int slot) const;
  bool IsLayerVisible(int index) const;
  bool IsLayerGrouped(int index) const;
  bool IsLayerOpaque(int index) const;
  bool AllVisibleLayersTransparent() const;
  // Whether they are linked; for one layer, whether it is linked with any other.
  bool LayersShareGroup(int first, int second) const;

  int GetTargetLayer() const { return targetLayer_; }
  LayerRef GetTargetLayerRef() const { return GetLayerRef(targetLayer_); }
  bool TargetHasMask() const;
  bool TargetHasTransparency() const;
  bool TargetKeepsTransparency() const;
  // The target layer's, if an edit of these channels may change it: they are all its colours, and it is not
  // locked.
  PixelBufferRef TargetTransparencyForMask(ChannelMask edited) const;

  void SetTargetLayer(int index);
  void SetLayerGrouped(int index, Grouping grouping);
  // The first layer takes the place of a flat image's colour channels. The target stays the same layer.
  void AddLayer(int index, LayerRef layer, Grouping grouping = Grouping::kAlone);
  // Not the only one.
  void RemoveLayerAt(int index);
  LayerStack GetLayerStack() const;
  // The alpha channels stay.
  void ExchangeLayerList(LayerStack& other);

  // The photo's file now holds just these layers.
  void RememberPlacesInFile();
  // Which layer of the file the target was: an index, kMergedLayer or kNotInFile.
  int TargetPlaceInFile() const;

  // The floating image. Its pixels lie composited in the channels that edits go to: while it floats, change
  // neither these nor the target layer.

  const FloatingState& Floating() const { return floating_; }
  // Whether the target layer will reach beyond the canvas with it once it is deposited there.
  bool FloatingOverhangs() const;
  // Changes no pixel: exchanged for an empty state, what floated is deposited.
  void ExchangeFloating(FloatingState& other) { std::swap(floating_, other); }
  // Takes the present one off and lays the other one on; either may be null. All or nothing, as is the next.
  void SwapFloating(FloatingImageRef& other, Progress progress);
  // Lays that part of it on anew.
  void CompositeFloating(const LongRect& rect);

  // No clone has these two.
  std::optional<ImageSnapshot> snapshot;
  // The photo was turned within its bounds, perhaps more than once: what it shows lies in all of these.
  std::vector<std::array<RealPoint, 4>> turnedOutlines;

private:
  bool IsLayerSlot(int slot) const;
  void RequireOwnSlot(int slot, int end) const;
  bool HasLayer(int index) const { return index >= 0 && index < std::ssize(layers_); }
  const TLayer* OnlyLayerThatShows() const;
  void MoveFloatingSlots(const std::function<void(ChannelSet&)>& move);
  MergePlan Plan() const { return MergePlan::For(layers_, bounds_, layout_.mode); }

  LongRect bounds_;
  ChannelLayout layout_;
  ChannelSet channels_;
  TLayerList layers_;
  int targetLayer_ = 0;
  int flatPlaceInFile_ = kMergedLayer;
  FloatingState floating_;
  mutable TMergedImage merged_;
};

using ImageDataRef = TCountedRef<TImageData>;
