#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "foundation/core/counted.h"
#include "layers/compositing/blend_mode.h"
#include "pixels/channel_set.h"

// A layer shows where a value lies between a rising and a falling edge, each given by its two ends.
struct BlendRange {
  int16_t lowA = 0;
  int16_t lowB = 0;
  int16_t highA = 255;
  int16_t highB = 255;

  friend bool operator==(const BlendRange&, const BlendRange&) = default;
};

// What the user sees and sets of a layer.
struct LayerInfo {
  std::string name = {};  // empty: the default name for its place
  BlendMode blendMode = BlendMode::kNormal;
  uint8_t opacity = 255;
  // For each colour channel that of the layer, then that of what lies beneath; the last two: the brightness.
  std::array<BlendRange, 10> blendRanges = {};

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

  LayerInfo info;
  bool visible = true;
  bool preserveTransparency = false;
  bool maskDisabled = false;
  ChannelSet channels;  // the colour channels and the transparency
  PixelBufferRef mask;
};

using LayerRef = TCountedRef<TLayer>;
