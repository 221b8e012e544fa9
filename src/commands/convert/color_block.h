#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "pixels/channel_set.h"
#include "pixels/rows/convert_rows.h"

// A small rectangle of up to four 8-bit colour channels, in memory.
class ColorBlock {
public:
  // With the first `count` channels; the other planes are black.
  ColorBlock(const ChannelSet& channels, int count, const LongRect& rect);

  LongPoint Size() const { return rect_.Size(); }
  Plane operator[](int slot);
  rows::ColorPlanes Colors() { return {(*this)[0], (*this)[1], (*this)[2]}; }
  rows::ConstColorPlanes ConstColors() { return {(*this)[0], (*this)[1], (*this)[2]}; }
  // The fourth: black ink, or room for a result.
  Plane Spare() { return (*this)[kPlanes - 1]; }

  // Replaces the first three samples of each pixel by what `convert` makes of them.
  void MapColors(auto convert) {
    const auto [first, second, third] = Colors();
    for (size_t at = 0; at < PlaneSize(); ++at) {
      const std::array<uint8_t, 3> color =
          convert(std::array{first.data[at], second.data[at], third.data[at]});
      first.data[at] = color[0];
      second.data[at] = color[1];
      third.data[at] = color[2];
    }
  }

private:
  static constexpr int kPlanes = 4;

  size_t PlaneSize() const { return samples_.size() / kPlanes; }

  LongRect rect_;
  std::vector<uint8_t> samples_;
};
