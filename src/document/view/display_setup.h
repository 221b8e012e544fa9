#pragma once

#include <optional>
#include <vector>

#include "pixels/channel_set.h"
#include "pixels/rows/display_rows.h"

class TImageDocument;

// One component of the colours that are shown.
struct DisplayComponent {
  PixelBufferRef channel = {};  // none: `level` stands in for every pixel
  uint8_t level = 0;
  std::optional<MapTable> table = {};  // what the channel's values stand for, if not for themselves
};

// An alpha channel that is shown as a veil of colour over the rest.
struct DisplayOverlay {
  PixelBufferRef channel;
  MapTable ramp;  // for each value, how much of what lies beneath is left
  uint32_t color;
};

// All that the screen compositor needs to know of an image. It is cheap to make, so none is kept.
struct DisplaySetup {
  enum class Colors { kGrey, kRGB, kCMYK, kLab };

  LongRect bounds;
  Colors colors = Colors::kGrey;
  std::vector<DisplayComponent> components;  // one, three or four, as `colors` says
  PixelBufferRef transparency;               // may be null
  bool colorsAreReduced = false;             // components and transparency have the screen's size already
  rows::Checkerboard background;             // shows through it
  std::vector<DisplayOverlay> overlays;
};

// `channels` are the document's merged ones, or stand in for them. Two or more colour channels are shown
// together, as if the others were empty. One by itself is grey.
DisplaySetup SetupDisplay(const TImageDocument& document, ChannelSet channels, const LongRect& bounds,
                          ChannelMask shown);
