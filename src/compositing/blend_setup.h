#pragma once

#include <array>
#include <optional>

#include "compositing/blend_mode.h"
#include "pixels/channel_mask.h"
#include "pixels/image_mode.h"
#include "pixels/rows/blend_rows.h"
#include "pixels/rows/coverage_rows.h"

// What a mode does to one channel.
struct ChannelBlend {
  rows::Blend blend = rows::Blend::kNormal;
  // A source of this value changes nothing.
  std::optional<rows::Matte> neutral;
};

// What a mode does to the channels of one kind of image.
struct BlendSetup {
  // Nothing: the channel is left alone, or done jointly.
  std::array<std::optional<ChannelBlend>, kTransparencySlot> channels;
  bool usesTransparency = false;
  bool hasNeutral = false;
  // The mode needs a colour to work on, so the source first fills what is transparent in the destination.
  bool isColorMode = false;
  // The first three channels, or a and b, are blended together.
  bool isJointColor = false;
};

// `channels` are those that both the source and the destination have.
BlendSetup SetupBlendForImageMode(BlendMode mode, ImageMode imageMode, ChannelMask channels);
