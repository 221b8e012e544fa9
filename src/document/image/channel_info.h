#pragma once

#include <cstdint>
#include <string>

#include "graphics/colors/color_spec.h"
#include "pixels/channel_mask.h"

class Features;

// What the colour of a channel's veil covers; it lies where the channel is black. So with kMaskedAreas 255 is
// selected, and with kSelectedAreas 0 is. Files store these numbers.
enum class ChannelIndicates : int16_t { kSelectedAreas = 0, kMaskedAreas = 1 };

// How an alpha channel is called and shown.
struct ChannelInfo {
  std::string name;  // empty: the default name
  ColorSpec color = ColorSpec::FromRGB8(255, 0, 0);
  int16_t opacity = 50;  // percent
  ChannelIndicates indicates = ChannelIndicates::kMaskedAreas;

  friend bool operator==(const ChannelInfo&, const ChannelInfo&) = default;
};

// What new channels start from.
struct ChannelDefaults {
  ChannelInfo alpha;
  ChannelInfo quickMask;
  ChannelInfo layerMask;

  friend bool operator==(const ChannelDefaults&, const ChannelDefaults&) = default;
};

ChannelDefaults& GetChannelDefaults();
void InstallChannelDefaults(Features& features);

// Two more composites that have a name.
inline constexpr ChannelCode kAnyComposite = -5;
inline constexpr ChannelCode kIndexedComposite = -7;

std::string GetDefaultChannelName(ImageMode mode, ChannelCode code, int inkCount = 2);
std::string GetAlphaChannelNamePrefix();
