#pragma once

#include <cstdint>
#include <vector>

#include "document/image/layer.h"
#include "document/image/merging.h"

// The layers of an image laid over each other, made tile by tile where somebody asks for it.
//
// It notices by itself when the layers, their settings or their pixels are not what it was made from, and
// starts afresh. Invalidate spares it that: it tells where the pixels have changed since it last looked.
class TMergedImage {
public:
  // The colour channels and the transparency, valid inside `rect`. What was done before a failure stays.
  ChannelSet Build(const MergePlan& plan, const LongRect& rect, Progress progress);
  void Invalidate(const MergePlan& plan, const LongRect& rect);
  // Differs whenever the image may.
  uint64_t Version(const MergePlan& plan);

private:
  void Follow(const MergePlan& plan);

  MergePlan plan_;
  std::vector<uint64_t> changeCounts_;  // of the plan's channels
  ChannelSet channels_;                 // a tile is valid when it is defined in the first one
  uint64_t version_ = 0;
};
