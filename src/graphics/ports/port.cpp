/*
 * Converts a port's coordinates to device pixels and lets Paint reach only what the clip allows.
 * Conversions take off the origin first and then apply the grid. PaintRows goes through Paint,
 * which crops the area and hands the rest to the subclass's PaintPixels, so subclasses need not
 * clip.
 */
#include "graphics/ports/port.h"

#include <utility>

PixelMapRecord GraphicsPort::GetPortPixMap() const {
  PixelMapRecord map = Pixels();
  map.bounds += state_.origin;
  return map;
}

LongPoint GraphicsPort::ToDevice(LongPoint point) const {
  return Grid().ToDevice(point - state_.origin);
}

LongRect GraphicsPort::ToDevice(const LongRect& rect) const {
  return Grid().ToDevice(rect - state_.origin);
}

Region GraphicsPort::ToDevice(const Region& region) const {
  // Cropping first also bounds the default clip of ±2^29 before the grid converts it.
  return Grid().ToDevice((region & PortRect()).MovedBy(-state_.origin));
}

void GraphicsPort::Paint(const Region& deviceArea, const Painter& painter) {
  const Region visible = deviceArea & DeviceClip();
  if (!visible.IsEmpty()) PaintPixels(visible, painter);
}

void GraphicsPort::PaintRows(const Region& deviceArea, const RowPainter& painter) {
  Paint(deviceArea, [&](platform::Image& image, const Region& area, LongPoint offset) {
    for (const LongRect& rect : area.Rects()) {
      for (int32_t v = rect.top; v < rect.bottom; ++v) {
        // Rows count from the image's top, so row 3 of a band at offset 100 is reported as 103.
        painter(LongPoint{v, rect.left} + offset, {image.Row(v) + rect.left, size_t(rect.Width())});
      }
    }
  });
}

TPortStateSaver::~TPortStateSaver() {
  // The port may have gone within the scope; then there is nothing to restore.
  if (port_) port_->State() = std::move(state_);
}

void SetPortOrigin(GraphicsPort& port, LongPoint topLeft) {
  port.State().origin = topLeft;
}

Region GetClipRegion(const GraphicsPort& port) {
  return port.State().clip;
}

void SetClipRegion(GraphicsPort& port, Region clip) {
  port.State().clip = std::move(clip);
}

void IntersectClip(GraphicsPort& port, const Region& area) {
  port.State().clip &= area;
}
