#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>

#include "pixels/rows/plane.h"

// The bytes of a 32-bit pixel, from the top one down. A finished pixel is 0xFFRRGGBB, as the screen wants it;
// on the way there the top byte may carry an alpha that is not multiplied into the colour, or a channel's
// value.
enum class Lane { kScratch, kRed, kGreen, kBlue };

// Where a block of 32-bit pixels lies. The row step counts pixels.
struct PixelPlane {
  uint32_t* data = nullptr;
  ptrdiff_t rowStep = 0;

  uint32_t* Row(int row) const { return data + row * rowStep; }
  PixelPlane From(LongPoint corner) const { return {Row(corner.v) + corner.h, rowStep}; }

  // One byte of every pixel, for the routines that take planes of samples.
  Plane Samples(Lane lane) const {
    const int fromTop = static_cast<int>(lane);
    const int byte = std::endian::native == std::endian::little ? 3 - fromTop : fromTop;
    return {reinterpret_cast<uint8_t*>(data) + byte, rowStep * 4, 4};
  }
};

constexpr uint32_t PackPixel(uint8_t scratch, uint8_t red, uint8_t green, uint8_t blue) {
  return uint32_t{scratch} << 24 | uint32_t{red} << 16 | uint32_t{green} << 8 | blue;
}

constexpr uint32_t OpaquePixel(uint8_t red, uint8_t green, uint8_t blue) {
  return PackPixel(255, red, green, blue);
}

constexpr uint8_t LaneOf(uint32_t pixel, Lane lane) {
  return static_cast<uint8_t>(pixel >> (24 - 8 * static_cast<int>(lane)));
}
