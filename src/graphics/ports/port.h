#pragma once

// Every drawing function of this folder is given a port, and works in its coordinates and inside its clip.
// Ports are for the main thread.

#include <functional>
#include <span>

#include "core/geometry.h"
#include "core/region.h"
#include "core/weak_ref.h"
#include "graphics/ports/pixel_map.h"
#include "graphics/ports/port_state.h"
#include "platform/image.h"

// Opaque pixels and the state that they are drawn with: see WindowPort and OffscreenPort.
//
// A port's coordinates count logical pixels from its origin. Its device coordinates count the pixels that
// it really has, from the top left one.
class GraphicsPort : public TWeakTarget {
public:
  // Changes `area` of `image`, whose top left has the device coordinates `offset`. `area` is relative to the
  // image and lies inside it.
  using Painter = std::function<void(platform::Image& image, const Region& area, LongPoint offset)>;
  // Changes a run of pixels in one row; `start` are the device coordinates of the first.
  using RowPainter = std::function<void(LongPoint start, std::span<platform::Pixel> pixels)>;

  virtual ~GraphicsPort() = default;

  PortState& State() { return state_; }
  const PortState& State() const { return state_; }

  // The port as the source of a transfer, bounded by PortRect(). Good until the port is resized or goes.
  PixelMapRecord GetPortPixMap() const;
  LongRect PortRect() const { return GetPortPixMap().bounds; }
  platform::DeviceGrid Grid() const { return Pixels().grid; }

  LongPoint ToDevice(LongPoint point) const;
  LongRect ToDevice(const LongRect& rect) const;
  // Only the part of it that lies in the port.
  Region ToDevice(const Region& region) const;
  Region DeviceClip() const { return ToDevice(state_.clip); }

  // Has the part of `deviceArea` inside the clip painted, in one call or in several for different bands.
  void Paint(const Region& deviceArea, const Painter& painter);
  void PaintRows(const Region& deviceArea, const RowPainter& painter);

  // A port that no window shows has nothing to invalidate, and its top left is that of the screen.
  virtual void Invalidate(const Region& /*area*/) {}
  virtual LongPoint ToScreen(LongPoint point) const { return point - state_.origin; }
  LongPoint FromScreen(LongPoint screenPoint) const { return screenPoint - ToScreen({}); }

private:
  // With bounds that start at zero.
  virtual PixelMapRecord Pixels() const = 0;
  // The area is clipped and not empty.
  virtual void PaintPixels(const Region& deviceArea, const Painter& painter) = 0;

  PortState state_;
};

// Gives the port its whole state back at the end of the scope.
class TPortStateSaver {
public:
  explicit TPortStateSaver(GraphicsPort& port) : port_(&port), state_(port.State()) {}
  ~TPortStateSaver();
  TPortStateSaver(const TPortStateSaver&) = delete;
  TPortStateSaver& operator=(const TPortStateSaver&) = delete;

private:
  TWeakRef<GraphicsPort> port_;
  PortState state_;
};

// The clip keeps its coordinates, so it moves over the pixels with the origin.
void SetPortOrigin(GraphicsPort& port, LongPoint topLeft);

Region GetClipRegion(const GraphicsPort& port);
void SetClipRegion(GraphicsPort& port, Region clip);
// Narrows the clip to what it has in common with `area`.
void IntersectClip(GraphicsPort& port, const Region& area);
