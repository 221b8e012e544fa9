/*
 * Keeps drawings in memory, either as 32-bit pixels or as indexes of 1 or 8 bits. The first kind
 * hands its image straight to the painter. The second reads a band of indexes into a 32-bit image,
 * lets the painter draw on a copy, and writes back the pixels that changed, each as the index that
 * IndexOf finds for its colour.
 */
#include "graphics/ports/offscreen_port.h"

#include <algorithm>
#include <utility>

#include "core/failure.h"

using platform::Pixel;

namespace {

// Indexed pixels are painted as 32-bit ones, this many rows at a time.
constexpr int32_t kBandHeight = 64;
// The least luminance that a bit counts as white.
constexpr int kNearlyWhite = 197;

}  // namespace

OffscreenPort::OffscreenPort(const LongRect& bounds, platform::DeviceGrid grid)
    : image_(bounds.Size(), grid.Ratio(), platform::kBlackPixel) {
  State().origin = bounds.TopLeft();
}

PixelMapRecord OffscreenPort::Pixels() const {
  return ToPixelMap(image_);
}

void OffscreenPort::PaintPixels(const Region& deviceArea, const Painter& painter) {
  painter(image_, deviceArea, {});
}

IndexedOffscreenPort::IndexedOffscreenPort(const LongRect& bounds, PixelDepth depth,
                                           ColorTableRecord colorTable)
    : size_(bounds.Size()), depth_(depth), colorTable_(std::move(colorTable)) {
  // The parameter has been moved from, so the member is checked. Depth 1 allows 2 colours and
  // depth 8 allows 256.
  if (!bounds.IsValid() || depth == PixelDepth::kDirect || colorTable_.size() > size_t{1} << int(depth)) {
    FailProgramError();
  }
  const uint8_t black = IndexOf(platform::kBlackPixel);
  const bool isBitmap = depth == PixelDepth::kOneBit;
  // Times 0xFF, an index of 0 or 1 fills a byte with eight equal pixels. A table can give black
  // the index 1.
  bytes_.assign(DisplayRowBytes(size_.h, depth) * size_t(size_.v), isBitmap ? uint8_t(black * 0xFF) : black);
  State().origin = bounds.TopLeft();
  if (isBitmap) State().backColor = kWhiteColor;
}

PixelMapRecord IndexedOffscreenPort::Pixels() const {
  return {.base = bytes_.data(),
          .rowBytes = DisplayRowBytes(size_.h, depth_),
          .bounds = LongRect::OfSize(size_),
          .depth = depth_,
          .colorTable = colorTable_};
}

void IndexedOffscreenPort::PaintPixels(const Region& deviceArea, const Painter& painter) {
  const LongRect bounds = deviceArea.Bounds();
  for (int32_t top = bounds.top; top < bounds.bottom; top += kBandHeight) {
    // Rows 10 to 149 become bands that start at 10, 74 and 138; the intersection cuts the last one
    // short. Bands keep the temporary images small.
    const Region band = deviceArea & LongRect{top, bounds.left, top + kBandHeight, bounds.right};
    if (!band.IsEmpty()) PaintBand(band, painter);
  }
}

void IndexedOffscreenPort::PaintBand(const Region& deviceArea, const Painter& painter) {
  const LongPoint offset = deviceArea.Bounds().TopLeft();
  platform::Image before(deviceArea.Bounds().Size());
  const LongPoint size = before.Size();
  const PixelMapReader reader(Pixels());
  for (int32_t v = 0; v < size.v; ++v) reader.Read(offset + LongPoint{v, 0}, {before.Row(v), size_t(size.h)});

  platform::Image after = before;
  // The area moves by -offset because the copy starts at the band's top left.
  painter(after, deviceArea.MovedBy(-offset), offset);

  // Searching the table is slow, and most drawing repeats one colour.
  Pixel color = platform::kBlackPixel;
  uint8_t index = IndexOf(color);
  for (LongPoint point; point.v < size.v; ++point.v) {
    for (point.h = 0; point.h < size.h; ++point.h) {
      const Pixel pixel = after.At(point);
      // An unchanged pixel keeps its index, even if the table has the same colour twice.
      if (pixel == before.At(point)) continue;
      // `index` must belong to `color`, so both change together.
      if (std::exchange(color, pixel) != pixel) index = IndexOf(pixel);
      SetIndex(point + offset, index);
    }
  }
}

uint8_t IndexedOffscreenPort::IndexOf(Pixel pixel) const {
  if (!colorTable_.empty()) return uint8_t(NearestTableColor(ToRGB16Color(pixel), colorTable_));
  const uint8_t luminance = ComputeLuminance(pixel);
  return depth_ == PixelDepth::kOneBit ? luminance >= kNearlyWhite : luminance;
}

void IndexedOffscreenPort::SetIndex(LongPoint point, uint8_t index) {
  uint8_t* row = bytes_.data() + size_t(point.v) * DisplayRowBytes(size_.h, depth_);
  if (depth_ == PixelDepth::kIndexed) {
    row[point.h] = index;
    return;
  }
  // Column 10 is bit 0x20 of byte 1.
  const int bit = 0x80 >> point.h % 8;
  uint8_t& byte = row[point.h / 8];
  byte = uint8_t(index ? byte | bit : byte & ~bit);
}
