#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "core/geometry.h"
#include "graphics/colors/color.h"
#include "platform/image.h"

enum class PixelDepth {
  kOneBit = 1,   // the top bit of a byte is leftmost
  kIndexed = 8,  // a byte for each pixel
  kDirect = 32,  // platform::Pixel
};

// Rows are padded to four bytes.
constexpr size_t DisplayRowBytes(int32_t width, PixelDepth depth) {
  return (size_t(width) * size_t(depth) + 31) / 32 * 4;
}

// Describes pixels that somebody else owns, as the source of a transfer.
struct PixelMapRecord {
  const uint8_t* base = nullptr;
  size_t rowBytes = 0;
  LongRect bounds;  // logical; `base` is its top left
  PixelDepth depth = PixelDepth::kDirect;
  // Without a table, bytes are grey levels, and a bit is the foreground (0) or background (1) colour of the
  // port that it is copied to. Indexes beyond the table are black.
  std::span<const RGB16Color> colorTable;
  platform::DeviceGrid grid;

  // Counts device pixels from the top.
  const uint8_t* Row(int32_t v) const { return base + size_t(v) * rowBytes; }
};

PixelMapRecord ToPixelMap(const platform::Image& image);

// Reads a pixel map of any depth as 32-bit pixels.
class PixelMapReader {
public:
  // The two colours are for bits without a table.
  explicit PixelMapReader(const PixelMapRecord& map, RGB16Color zero = kBlackColor,
                          RGB16Color one = kWhiteColor);

  // Fills `pixels` from `start` on to the right. They count device pixels from the top left, and must lie
  // inside.
  void Read(LongPoint start, std::span<platform::Pixel> pixels) const;

private:
  PixelMapRecord map_;
  std::array<platform::Pixel, 256> colors_;
};
