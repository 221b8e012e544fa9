#pragma once

#include <array>
#include <cstdint>

#include "compositing/area_mask.h"
#include "pixels/channel_set.h"

// The band of values in which pixels take part in a blend. The weight rises between the first two values and
// falls between the last two, in whichever order each pair stands.
struct BlendRange {
  int16_t lowA = 0;
  int16_t lowB = 0;
  int16_t highA = 255;
  int16_t highB = 255;

  bool IsIdentity() const { return *this == BlendRange{}; }

  friend bool operator==(const BlendRange&, const BlendRange&) = default;
};

uint8_t BlendRangeWeight(const BlendRange& range, uint8_t value);

// For the pixels that are laid on, and for those underneath.
struct BlendRangePair {
  BlendRange source;
  BlendRange destination;

  friend bool operator==(const BlendRangePair&, const BlendRangePair&) = default;
};

struct BlendRanges {
  std::array<BlendRangePair, 4> channels;
  BlendRangePair brightness;  // only of RGB and CMYK

  bool IsIdentity() const { return *this == BlendRanges{}; }

  friend bool operator==(const BlendRanges&, const BlendRanges&) = default;
};

// Weakens the mask where the source or the destination lies outside its ranges; what is transparent in the
// destination restricts nothing. A source that starts with an alpha channel takes the first pair for it.
// False when the mask has become empty.
bool MultiplyByRanges(TAreaMask& mask, const BlendRanges& ranges, const ChannelSet& source,
                      const ChannelSet& destination, ImageMode mode);
