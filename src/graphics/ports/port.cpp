#include "graphics/ports/port.h"

#include <utility>

#include "graphics/ports/offscreen_port.h"

namespace {

TWeakRef<GraphicsPort> currentPort;

GraphicsPort& DefaultPort() {
  static OffscreenPort port({0, 0, 100, 100});
  return port;
}

}  // namespace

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
        painter(LongPoint{v, rect.left} + offset, {image.Row(v) + rect.left, size_t(rect.Width())});
      }
    }
  });
}

GraphicsPort& GetCurrentPort() {
  return currentPort ? *currentPort : DefaultPort();
}

void SetCurrentPort(GraphicsPort* port) {
  currentPort = port;
}

TPortSaver::TPortSaver() : previous_(currentPort) {}

TPortSaver::TPortSaver(GraphicsPort& port) : TPortSaver() {
  SetCurrentPort(&port);
}

TPortSaver::~TPortSaver() {
  SetCurrentPort(previous_.Get());
}

TPortStateSaver::TPortStateSaver() : port_(&GetCurrentPort()), state_(port_->State()) {}

TPortStateSaver::~TPortStateSaver() {
  if (port_) port_->State() = std::move(state_);
}

void SetPortOrigin(LongPoint topLeft) {
  GetCurrentPort().State().origin = topLeft;
}

Region GetClipRegion() {
  return GetCurrentPort().State().clip;
}

void SetClipRegion(Region clip) {
  GetCurrentPort().State().clip = std::move(clip);
}

void IntersectClip(const Region& area) {
  GetCurrentPort().State().clip &= area;
}

void InvalidatePortRegion(const Region& area) {
  GetCurrentPort().Invalidate(area);
}

LongPoint MapPortPointToScreen(LongPoint point) {
  return GetCurrentPort().ToScreen(point);
}

LongPoint MapScreenPointToPort(LongPoint screenPoint) {
  return GetCurrentPort().FromScreen(screenPoint);
}
