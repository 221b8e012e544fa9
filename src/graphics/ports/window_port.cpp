/*
 * Lets a port draw straight into a window's content and report what changed. The content is asked
 * for anew at each call, so a resize needs no handling here.
 */
#include "graphics/ports/window_port.h"

#include "platform/image.h"
#include "platform/input.h"
#include "platform/window.h"

void WindowPort::Invalidate(const Region& area) {
  window_.Invalidate((area & PortRect()).MovedBy(-State().origin));
}

LongPoint WindowPort::ToScreen(LongPoint point) const {
  return window_.ToScreen(point - State().origin);
}

PixelMapRecord WindowPort::Pixels() const {
  return ToPixelMap(window_.Content());
}

void WindowPort::PaintPixels(const Region& deviceArea, const Painter& painter) {
  platform::Image& content = window_.Content();
  painter(content, deviceArea, {});
  // The window is told in logical coordinates, by one rectangle around all that was painted.
  window_.ContentChanged(content.ToLogical(deviceArea.Bounds()));
}

LongPoint GetMouseInPort(const GraphicsPort& port) {
  return port.FromScreen(platform::PointerPosition());
}
