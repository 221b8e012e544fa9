#pragma once

#include <optional>

#include "core/geometry.h"
#include "core/signal.h"
#include "pixels/channel_mask.h"

class TImageView;

struct AreaChange {
  ChannelMask channels = 0;
  LongRect area;                        // within the image, and not empty
  const TImageView* drawnBy = nullptr;  // this one shows the change already
};

// A channel has come (no `from`), gone (no `to`) or moved.
struct ChannelMove {
  std::optional<int> from = {};
  std::optional<int> to = {};

  // The same channels in their new slots.
  constexpr ChannelMask Apply(ChannelMask mask) const {
    const bool isSet = from && IsChannelInMask(*from, mask);
    if (from) mask = MaskRemoveChannel(*from, mask);
    return to ? MaskInsertChannel(*to, isSet, mask) : mask;
  }
};

// What a document tells whoever shows it. Listeners must not fail, and a command may not be through yet: they
// only note what is to be redrawn.
struct ImageSignals {
  Signal<const AreaChange&> areaChanged;
  // Other image data: any buffer may be new, and size, mode, channels, layers and selection may differ.
  Signal<const LongRect& /*oldBounds*/> imageReplaced;
  Signal<const ChannelMove&> channelMoved;
  // A channel's name or colour, or the quick mask.
  Signal<> channelInfoChanged;
  // The list, the target, a layer's attributes, or whether it has a mask.
  Signal<> layersChanged;
  // The mask, or the floating image or its place.
  Signal<> selectionChanged;
  Signal<> pathsChanged;
  Signal<> titleChanged;
};
