#pragma once

#include <vector>

#include "commands/preview/filter.h"
#include "pixels/channel_set.h"

class TImageDocument;

// The pixels that a filter works on: those of the floating image if there is one, else the target channels.
struct FilterTarget {
  // Clones them, so it stays as it is whatever happens to the document.
  static FilterTarget Of(const TImageDocument& document, ChannelMask edited, Moves moves);

  // Of the part under `rect`, which counts pixels at full size.
  FilterTarget Reduced(int by, const LongRect& rect) const;
  // For a target at full size. The scenes of one target may share one `sample`, which they fill when it is
  // needed.
  Scene SceneAt(int reduction, std::optional<SceneSample>& sample) const;

  // Three slots are red, green and blue; a single one is a grey.
  using Group = std::vector<int>;
  void Load(const Group& group, Block& to) const;

  ChannelSet channels;
  std::vector<Group> groups;
  PixelBufferRef transparency;  // of the first `groupsOnLayer`; null where they are opaque
  size_t groupsOnLayer = 0;
  bool movesPixels = false;
  bool changesTransparency = false;
  PixelBufferRef mask;  // null: all of the area
  LongRect area;
  LongRect canvas;
};
