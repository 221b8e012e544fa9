#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/geometry.h"
#include "graphics/colors/color_table.h"
#include "graphics/ports/port.h"
#include "platform/image.h"

// 32-bit pixels in memory. It starts black, with its origin at the top left of `bounds`.
class OffscreenPort : public GraphicsPort {
public:
  // To draw for a window without losing sharpness, give it that port's Grid().
  explicit OffscreenPort(const LongRect& bounds, platform::DeviceGrid grid = {});

  const platform::Image& Content() const { return image_; }

private:
  PixelMapRecord Pixels() const override;
  void PaintPixels(const Region& deviceArea, const Painter& painter) override;

  platform::Image image_;
};

// The same with 1 or 8 bits for a pixel, at ratio 1: for masks. Whatever is drawn becomes the nearest colour
// of the table. Without a table, bytes are grey levels, and bits are 1 where the colour is nearly white.
// A 1-bit port's background colour starts white.
class IndexedOffscreenPort : public GraphicsPort {
public:
  IndexedOffscreenPort(const LongRect& bounds, PixelDepth depth, ColorTableRecord colorTable = {});

  // The rows that GetPortPixMap() describes. They may be changed at any time.
  std::span<uint8_t> Bytes() { return bytes_; }

private:
  PixelMapRecord Pixels() const override;
  void PaintPixels(const Region& deviceArea, const Painter& painter) override;
  void PaintBand(const Region& deviceArea, const Painter& painter);
  uint8_t IndexOf(platform::Pixel pixel) const;
  void SetIndex(LongPoint point, uint8_t index);

  LongPoint size_;
  PixelDepth depth_;
  ColorTableRecord colorTable_;
  std::vector<uint8_t> bytes_;
};
