#pragma once

#include <cstdint>
#include <vector>

#include "document/image/layer.h"

// All that decides how layers look together. Layers that cannot show are left out.
struct MergePlan {
  struct Step {
    ChannelSet colors;
    PixelBufferRef transparency;
    PixelBufferRef mask;
    Invert invertMask = Invert::kNo;
    LayerInfo info;  // without the name

    friend bool operator==(const Step&, const Step&) = default;
  };
  // A layer, and those that are grouped with it.
  struct Group {
    Step base;
    std::vector<Step> clipped;

    friend bool operator==(const Group&, const Group&) = default;
  };

  static MergePlan For(const TLayerList& layers, const LongRect& bounds, ImageMode mode);

  std::vector<const TPixelBuffer*> Channels() const;

  LongRect bounds;
  ImageMode mode = ImageMode::kRGB;
  std::vector<Group> groups;  // the bottom one first

  friend bool operator==(const MergePlan&, const MergePlan&) = default;
};

// Fills one whole tile of the colour channels and the transparency of `merged`. Any thread may call it.
void MergeTile(const MergePlan& plan, const ChannelSet& merged, const LongRect& tile);
