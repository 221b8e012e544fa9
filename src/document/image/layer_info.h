#pragma once

#include <cstdint>
#include <string>

#include "compositing/blend_mode.h"
#include "compositing/blend_ranges.h"

// What the user sees and sets of a layer.
struct LayerInfo {
  std::string name = {};  // empty: the default name for its place
  BlendMode blendMode = BlendMode::kNormal;
  uint8_t opacity = 255;
  BlendRanges ranges = {};

  // Whether the layer's pixels are simply laid on.
  bool IsNormal() const { return blendMode == BlendMode::kNormal && opacity == 255 && ranges.IsIdentity(); }

  friend bool operator==(const LayerInfo&, const LayerInfo&) = default;
};

// "Layer 3"; number 0 is "Background".
std::string DefaultLayerName(int number);
