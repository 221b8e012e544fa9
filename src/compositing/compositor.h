#pragma once

#include <cstdint>
#include <vector>

#include "compositing/area_mask.h"
#include "compositing/blend_mode.h"
#include "pixels/channel_set.h"
#include "pixels/image_mode.h"
#include "pixels/parallel.h"

// Lays one set of channels over another. Every slot that both sets have is blended, so leave out the layer
// mask and whatever else must stay. A set without a channel in kTransparencySlot is opaque: leave out the
// destination's to preserve it. Channels have 8 bits, or one in a bitmap.

struct Blending {
  BlendMode mode = BlendMode::kNormal;
  ImageMode imageMode = ImageMode::kRGB;
  // The leading channels of the destination that its transparency belongs to.
  int colorChannelCount = ColorChannelCountForMode(imageMode);
};

// Does the area of the mask, which lies on one tile of every channel, and uses the mask up. False when there
// was nothing to do. A failure leaves the area half done.
//
// Any thread may call it, but the areas on one tile of the destination belong to one thread, in a fixed
// order: whether that tile is still uniform shows in the result.
bool CompositeChannels(const ChannelSet& source, const ChannelSet& destination, const Blending& blending,
                       TAreaMask& mask);

struct MaskChannel {
  const TPixelBuffer* channel = nullptr;
  Invert invert = Invert::kNo;
};

struct CompositeOptions {
  uint8_t opacity = 255;
  std::vector<MaskChannel> masks;
  // Moves the pattern of the dissolve mode.
  LongPoint dissolveOffset;
  Progress progress = Progress::kSilent;
};

// Does all of `rect` that lies inside every channel and mask, on all cores. After a failure or Escape the
// destination is as it was.
void CompositeRect(const ChannelSet& source, const ChannelSet& destination, const LongRect& rect,
                   const Blending& blending, const CompositeOptions& options = {});

// After a filter has run over all of `rect`: moves `result` back to `earlier` as far as the mask falls short
// of 255. Shows progress. After a failure or Escape `result` is as it was.
void RestoreOutsideMask(const ChannelSet& earlier, const ChannelSet& result, const TPixelBuffer& mask,
                        const LongRect& rect);
