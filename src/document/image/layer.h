#pragma once

#include <cstdint>
#include <string>

#include "compositing/blend_mode.h"
#include "core/counted.h"
#include "pixels/channel_set.h"

// What the user sees and sets of a layer.
struct LayerInfo {
  std::string name = {};  // empty: the default name for its place
  BlendMode blendMode = BlendMode::kNormal;
  uint8_t opacity = 255;

  friend bool operator==(const LayerInfo&, const LayerInfo&) = default;
};

// One layer of an image. Its channels cover exactly the image's bounds.
class TLayer : public TCountedObject {
public:
  bool HasTransparency() const { return static_cast<bool>(channels[kTransparencySlot]); }
  bool HasMask() const { return static_cast<bool>(mask); }
  bool HasActiveMask() const { return mask && !maskDisabled; }
  // Neither a mask nor a setting of `info` changes how its pixels look.
  bool ShowsAsItIs() const;
  // It hides all that lies beneath it.
  bool IsPlain() const { return ShowsAsItIs() && !HasTransparency(); }

  // With the same attributes and the same kinds of channels, whose tiles are undefined.
  TCountedRef<TLayer> CloneEmpty(const LongRect& bounds) const;
  TCountedRef<TLayer> Clone() const;

  LayerInfo info;
  bool visible = true;
  bool preserveTransparency = false;
  bool maskDisabled = false;
  ChannelSet channels;  // the colour channels and the transparency
  PixelBufferRef mask;
};

using LayerRef = TCountedRef<TLayer>;
