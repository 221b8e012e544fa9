#pragma once

#include <optional>

#include "pixels/channel_mask.h"

class TImageDocument;
struct ChannelMove;

// Which channels a view edits and shows. The slot after the document's last channel is the target layer's
// mask.
struct ChannelState {
  ChannelMask target = 0;  // edits act on these, whether they are shown or not
  ChannelMask shown = 0;
  // An alpha channel that is held apart as the photo's own matte. It is never shown.
  std::optional<int> excluded = {};

  // The same channels in their new slots. One that has come is neither edited nor shown.
  ChannelState After(const ChannelMove& move) const;

  friend bool operator==(const ChannelState&, const ChannelState&) = default;
};

// What there is to choose from.
struct ChannelChoice {
  ChannelMask present = 0;
  ChannelMask composite = 0;
  std::optional<int> quickMask = {};
};

ChannelChoice ChannelChoiceOf(const TImageDocument& document);

// Drops what is not there. An empty mask takes the other one's channels; if that leaves none, the composite
// is shown and edited, or shown under the quick mask, which is edited.
ChannelState NormalizeChannelState(ChannelState state, const ChannelChoice& choice);
