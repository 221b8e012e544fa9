#pragma once

#include "core/geometry.h"
#include "core/region.h"
#include "graphics/ports/port.h"

namespace platform {
class Window;
}

// Draws into a window's content, at any time, and has what changed shown. It follows the window's size and
// ratio. The window must outlive it.
class WindowPort : public GraphicsPort {
public:
  explicit WindowPort(platform::Window& window) : window_(window) {}

  void Invalidate(const Region& area) override;
  LongPoint ToScreen(LongPoint point) const override;

private:
  PixelMapRecord Pixels() const override;
  void PaintPixels(const Region& deviceArea, const Painter& painter) override;

  platform::Window& window_;
};

// Where the pointer is, in the port's coordinates.
LongPoint GetMouseInPort(const GraphicsPort& port);
