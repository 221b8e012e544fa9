#pragma once

#include <cstdint>

#include "compositing/blend_mode.h"
#include "compositing/blend_ranges.h"
#include "core/counted.h"
#include "document/image/layer.h"
#include "pixels/channel_set.h"

// How a floating image is laid on.
struct FloatBlendInfo {
  BlendMode mode = BlendMode::kNormal;
  bool preserveTransparency = false;
  bool maskCurve = false;  // the shape is densest along its soft edge, like wet paint
  uint8_t opacity = 255;
  LongPoint dissolveOffset = {};
  BlendRanges ranges = {};

  friend bool operator==(const FloatBlendInfo&, const FloatBlendInfo&) = default;
};

// Pixels that were pasted or lifted, and that can be moved and changed until they are deposited.
class TFloatingImage : public TCountedObject {
public:
  // They lie in the slots that they float over, all with the same bounds, which may reach beyond the canvas.
  explicit TFloatingImage(ChannelSet pixels) : channels(std::move(pixels)) {}

  LongRect Bounds() const { return channels.Bounds(); }
  // The bounds, cut to those of both masks.
  LongRect CoveredRect() const;
  // The shape, with the transparency that the pixels had in their layer. Null for a solid rectangle.
  PixelBufferRef Coverage() const;
  bool ChangesTransparency() const;

  // With the same pixels, which cost no memory until one of the two is changed.
  TCountedRef<TFloatingImage> Clone() const;
  // Cut to another shape. Null when nothing is left.
  TCountedRef<TFloatingImage> Duplicate(PixelBufferRef newShapeMask) const;
  // The second mask stays where it is.
  void OffsetBy(LongPoint offset);

  // On all cores; a failure leaves it half done. The destination's transparency changes only if
  // ChangesTransparency says so.
  void CompositeInto(ChannelSet destination, ImageMode mode, const LongRect& rect,
                     Progress progress = Progress::kSilent) const;

  ChannelSet channels;
  PixelBufferRef shapeMask;   // null: the whole rectangle
  PixelBufferRef secondMask;  // what it was pasted into or behind; may be null
  FloatBlendInfo blend;
  bool pastedBehind = false;  // the second mask is the inverse of the selection
};

using FloatingImageRef = TCountedRef<TFloatingImage>;

struct FloatingState {
  FloatingImageRef image = {};  // null: nothing floats
  ChannelSet under = {};        // the channels that it changes, over the whole canvas, as they are without it
  LongRect changed = {};        // where they may differ from that
};

// Whether the layer, once the image is deposited there, has something of it beyond the canvas.
bool WillOverhang(const TLayer& layer, const TFloatingImage& floating, ImageMode mode);
// The alternate channels that a layer needs when the image, already composited on the canvas, is deposited,
// so that what reaches beyond the canvas is kept. The layer's own when nothing does.
ChannelSet ExtendLayerWithFloatingImage(const TLayer& layer, const TFloatingImage& floating, ImageMode mode);
