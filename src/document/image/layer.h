#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/counted.h"
#include "document/image/layer_info.h"
#include "foundation/geometry/real_geometry.h"
#include "graphics/colors/color_spec.h"
#include "pixels/channel_set.h"

class TLayerTarget;
struct LayerProjectData;

// The place that a page keeps for a photo, and the words that show there while it is empty.
struct LayerPlacement {
  LongRect rect;         // in 16.16 points; empty: the layer has no such place
  int16_t rotation = 0;  // degrees
  uint8_t savedOpacity = 255;
  std::string captionText;
  uint8_t captionStyle = 0;
  int16_t captionSize = 24;
  ColorSpec captionColor;

  friend bool operator==(const LayerPlacement&, const LayerPlacement&) = default;
};

// All of a layer but its pixels.
struct LayerAttributes {
  LayerInfo info;
  bool visible = true;
  bool preserveTransparency = false;
  bool maskLinked = true;  // the mask moves with the layer
  bool maskDisabled = false;
  bool maskInverted = false;  // 255 hides
  int16_t linkGroup = 0;      // layers of one number move together; 0 is none
  LayerPlacement placement;
  std::shared_ptr<const LayerProjectData> projectData;  // belongs to the pages and their words

  friend bool operator==(const LayerAttributes&, const LayerAttributes&) = default;
};

// The pixels that a layer had before it was scaled or turned. They are often many more, as those of a photo
// on a card: made large again, it is as sharp as at first.
struct LayerSource {
  LayerSource MovedBy(LongPoint offset) const;

  ChannelSet channels;  // the colour channels and the transparency, all with the same bounds
  // Where the top left, top right, bottom right and bottom left of those bounds lie in the image.
  std::array<RealPoint, 4> corners;
};

// A layer's pixels at their full extent, which may reach beyond the canvas. Each part may be absent.
struct AlternateSet {
  ChannelSet channels = {};  // the colour channels and the transparency, all with the same bounds
  PixelBufferRef mask = {};
  std::shared_ptr<const LayerSource> source = {};

  friend bool operator==(const AlternateSet&, const AlternateSet&) = default;
};

// In place of a layer's index in the photo's file.
inline constexpr int kNotInFile = -2;

// One layer of an image. Whoever changes one that is in a document then tells the document: InvalidateRect
// for pixels, RefreshLayerDisplays for all else.
class TLayer : public TCountedObject, public LayerAttributes {
public:
  TLayer();
  ~TLayer() override;

  LayerAttributes& Attributes() { return *this; }
  const LayerAttributes& Attributes() const { return *this; }

  bool HasTransparency() const { return static_cast<bool>(channels[kTransparencySlot]); }
  bool HasMask() const { return static_cast<bool>(mask); }
  bool HasActiveMask() const { return mask && !maskDisabled; }
  bool HasPlacementRect() const { return !placement.rect.IsEmpty(); }
  // Edits cannot change its shape.
  bool KeepsTransparency() const { return preserveTransparency || !HasTransparency(); }
  // Neither a mask nor a setting of `info` changes how its pixels look.
  bool ShowsAsItIs() const { return info.IsNormal() && !HasActiveMask(); }
  // It hides all that lies beneath it.
  bool IsPlain() const { return ShowsAsItIs() && !HasTransparency(); }

  // Around all that is not transparent, or else of the alternate set.
  LongRect GetBounds() const;
  // Around all that is not 255, or else of the alternate mask.
  LongRect GetMaskBounds() const;

  // With the same attributes and the same kinds of channels, whose tiles are undefined; no alternate set.
  TCountedRef<TLayer> CloneEmpty(const LongRect& bounds) const;
  TCountedRef<TLayer> Clone() const;
  // Frees the colours of tiles that are wholly transparent.
  void CompactHiddenPixels();

  // The alternate set

  bool HasAlternate() const { return static_cast<bool>(alternate.channels[0]); }
  // The alternate channels and mask where there are such, else those on the canvas.
  AlternateSet GetFullPixels() const;
  // Of those that cover just the canvas.
  void DropRedundantAlternates();
  // Makes an alternate set of what is on the canvas, cut to its content, unless there is one.
  void TrimToContent();
  // These make the pixels on the canvas anew from the alternate set. After a failure nothing has changed.
  void ResetFromAlternate(ImageMode mode);
  void ExchangeWithAlternate(AlternateSet& other, ImageMode mode);
  // Moves only the alternate set: call TrimToContent first.
  void MoveBy(LongPoint offset, ImageMode mode);

  // These two cover exactly the image's bounds.
  ChannelSet channels;  // the colour channels and the transparency
  PixelBufferRef mask;
  // Whoever edits the pixels on the canvas takes this away, and keeps it for Undo.
  AlternateSet alternate;
  // Which of the file's layers it was when the photo was last read or saved. Clones have the same.
  int placeInFile = kNotInFile;
  std::unique_ptr<TLayerTarget> editTarget;  // see EditTargetOf
};

using LayerRef = TCountedRef<TLayer>;

enum class Grouping { kAlone, kWithLayerBelow };

// A layer that is grouped shows only where the nearest ungrouped one below it does.
struct LayerEntry {
  LayerRef layer;
  Grouping grouping = Grouping::kAlone;

  bool IsGrouped() const { return grouping == Grouping::kWithLayerBelow; }

  friend bool operator==(const LayerEntry&, const LayerEntry&) = default;
};

// The bottom one first. Copies of the list share the layers.
using TLayerList = std::vector<LayerEntry>;
