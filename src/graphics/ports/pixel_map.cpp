/*
 * Turns pixels of 1, 8 or 32 bits into 32-bit ones. The reader's constructor fills a table with a
 * colour for each index, so Read only looks them up, or copies pixels that are 32-bit already.
 * Neither the record nor the reader owns the pixels, which must outlive both.
 */
#include "graphics/ports/pixel_map.h"

#include <algorithm>
#include <cstring>

using platform::Pixel;

PixelMapRecord ToPixelMap(const platform::Image& image) {
  return {.base = reinterpret_cast<const uint8_t*>(image.Pixels().data()),
          .rowBytes = DisplayRowBytes(image.DeviceSize().h, PixelDepth::kDirect),
          .bounds = image.Bounds(),
          .depth = PixelDepth::kDirect,
          .grid = platform::DeviceGrid(image.Ratio())};
}

PixelMapReader::PixelMapReader(const PixelMapRecord& map, RGB16Color zero, RGB16Color one) : map_(map) {
  colors_.fill(platform::kBlackPixel);
  if (!map.colorTable.empty()) {
    // Entries past 256 are dropped, and places that the table leaves unused stay black.
    const auto used = map.colorTable.first(std::min(map.colorTable.size(), colors_.size()));
    std::ranges::transform(used, colors_.begin(), ToPixel);
  } else if (map.depth == PixelDepth::kOneBit) {
    colors_[0] = ToPixel(zero);
    colors_[1] = ToPixel(one);
  } else {
    // Or-ing onto black keeps its other bits: level 0x80 adds 0x808080.
    for (Pixel level = 0; level < colors_.size(); ++level) colors_[level] |= level * 0x010101;
  }
}

void PixelMapReader::Read(LongPoint start, std::span<Pixel> pixels) const {
  const uint8_t* row = map_.Row(start.v);
  auto h = size_t(start.h);
  switch (map_.depth) {
    case PixelDepth::kOneBit:
      for (Pixel& pixel : pixels) {
        // Column 10 is in byte 1, shifted right by 5.
        pixel = colors_[row[h / 8] >> (7 - h % 8) & 1];
        ++h;
      }
      break;
    case PixelDepth::kIndexed:
      for (Pixel& pixel : pixels) pixel = colors_[row[h++]];
      break;
    case PixelDepth::kDirect: std::memcpy(pixels.data(), row + h * sizeof(Pixel), pixels.size_bytes()); break;
  }
}
