/*
 * Turns each drawing call into a region of device pixels and colours that region run by run.
 * Rectangles and regions are worked out in logical coordinates and converted by port.ToDevice,
 * while slanted lines and ovals are built from device coordinates at once. Shapes drawn with the
 * pen pass through FillWithPen, which takes pattern and mode from the port's state, so the setters
 * must run before the call they are meant for. Overlapping positions of the nib merge in the
 * region before PaintRows sees them, which is what lets PenMode::kXor undo a shape.
 */
#include "graphics/drawing/drawing.h"

#include <algorithm>
#include <span>

#include "graphics/drawing/shapes.h"
#include "graphics/ports/port.h"

using platform::Pixel;

namespace {

// Its own inverse.
constexpr Pixel Flipped(Pixel pixel) {
  // 0xFF in each component from 0x40 to 0xBF: those whose two top bits differ.
  const Pixel middle = ((pixel >> 7 ^ pixel >> 6) & 0x010101) * 0xFF;
  // A middle component swaps its two top bits, so 0x80 becomes 0x40, a step of 64 where full
  // inversion would give 0x7F. The others are inverted, so 0x00 becomes 0xFF. Both changes keep a
  // component in its group, and therefore a second call picks the same change and undoes it.
  return pixel ^ (~middle & 0xFFFFFF) ^ (middle & 0xC0C0C0);
}

// What a pattern does to the pixels under it.
class Ink {
public:
  // PenMode::kXor flips where the pattern shows background, so a solid foreground pattern would
  // change nothing. It is swapped for the background pattern, which flips the whole area.
  Ink(const PortState& state, const Pattern& pattern, PenMode mode)
      : pattern_(mode == PenMode::kXor && pattern == kForegroundPattern ? kBackgroundPattern : pattern),
        mode_(mode),
        fore_(ToPixel(state.foreColor)),
        back_(ToPixel(state.backColor)) {}

  bool IsPlainColor() const { return pattern_ == kForegroundPattern && mode_ == PenMode::kCopy; }

  // `point` is logical and counts from the port's top left.
  Pixel Over(Pixel pixel, LongPoint point) const {
    const bool background = pattern_.IsBackgroundAt(point);
    switch (mode_) {
      case PenMode::kCopy: return background ? back_ : fore_;
      case PenMode::kOr: return background ? pixel : fore_;
      case PenMode::kXor: return background ? Flipped(pixel) : pixel;
      case PenMode::kBic: return background ? pixel : back_;
    }
    return pixel;
  }

private:
  Pattern pattern_;
  PenMode mode_;
  Pixel fore_;
  Pixel back_;
};

void FillSolid(GraphicsPort& port, const Region& deviceArea, RGB16Color color) {
  port.PaintRows(deviceArea, [pixel = ToPixel(color)](LongPoint, std::span<Pixel> pixels) {
    std::ranges::fill(pixels, pixel);
  });
}

void Fill(GraphicsPort& port, const Region& deviceArea, const Pattern& pattern, PenMode mode) {
  const Ink ink(port.State(), pattern, mode);
  // Over would give the foreground colour for every pixel here, so the test of the pattern per
  // pixel can be left out.
  if (ink.IsPlainColor()) return FillSolid(port, deviceArea, port.State().foreColor);

  const platform::DeviceGrid grid = port.Grid();
  port.PaintRows(deviceArea, [&](LongPoint start, std::span<Pixel> pixels) {
    // A run lies in one row, so v is converted once, but h for each pixel: at a ratio of 2, two
    // neighbouring device columns share one column of the pattern.
    const int32_t v = grid.ToLogical(start.v);
    int32_t h = start.h;
    for (Pixel& pixel : pixels) pixel = ink.Over(pixel, {v, grid.ToLogical(h++)});
  });
}

void FillWithPen(GraphicsPort& port, const Region& deviceArea) {
  Fill(port, deviceArea, port.State().pen.pattern, port.State().pen.mode);
}

// Slanted lines and ovals are shaped in device pixels, so that they are as smooth as the screen allows.
LongPoint DeviceNib(const GraphicsPort& port) {
  return port.Grid().ToDevice(port.State().pen.size);
}

LongRect DeviceLimit(const GraphicsPort& port) {
  return port.DeviceClip().Bounds();
}

Region DeviceOval(const GraphicsPort& port, const LongRect& rect) {
  return OvalRegion(port.ToDevice(rect), DeviceLimit(port));
}

}  // namespace

void SetForeColorRGB(GraphicsPort& port, RGB16Color color) {
  port.State().foreColor = color;
}

void SetBackColorRGB(GraphicsPort& port, RGB16Color color) {
  port.State().backColor = color;
}

PenState GetPenState(const GraphicsPort& port) {
  return port.State().pen;
}

void SetPenState(GraphicsPort& port, const PenState& pen) {
  port.State().pen = pen;
}

void SetPenSize(GraphicsPort& port, LongPoint size) {
  port.State().pen.size = size;
}

void SetPenMode(GraphicsPort& port, PenMode mode) {
  port.State().pen.mode = mode;
}

void ResetPenState(GraphicsPort& port) {
  port.State().pen = {.location = port.State().pen.location};
}

void MovePenTo(GraphicsPort& port, LongPoint point) {
  port.State().pen.location = point;
}

// A level or upright line is a logical rectangle: from {1, 4} to {1, 1} with a 2 x 2 pen, the
// points span {1, 1, 1, 4}, and the pen's sides make it {1, 1, 3, 6}. The pen thus hangs below and
// to the right of its location.
void DrawLineTo(GraphicsPort& port, LongPoint point) {
  const PenState pen = GetPenState(port);
  if (point.v == pen.location.v || point.h == pen.location.h) {
    PaintRegion(port, LongRect::FromPoints(pen.location, point).PlusSides(LongRect::OfSize(pen.size)));
  } else {
    FillWithPen(port, LineRegion(port.ToDevice(pen.location), port.ToDevice(point), DeviceNib(port),
                                 DeviceLimit(port)));
  }
  MovePenTo(port, point);
}

void FrameRectWithPen(GraphicsPort& port, const LongRect& rect) {
  // With a pen of {1, 2}, the rectangle {0, 0, 4, 6} loses its inside {1, 2, 3, 4}. If the pen is
  // too large to leave an inside, nothing is subtracted and the whole rectangle is painted.
  PaintRegion(port, Region(rect) - rect.InsetByPoint(port.State().pen.size));
}

void FrameRegion(GraphicsPort& port, const Region& region) {
  PaintRegion(port, RegionOutline(region, port.State().pen.size));
}

void FrameOvalByMidpoint(GraphicsPort& port, const LongRect& rect) {
  FillWithPen(port, OvalOutline(port.ToDevice(rect), DeviceNib(port), DeviceLimit(port)));
}

void PaintRegion(GraphicsPort& port, const Region& region) {
  FillWithPen(port, port.ToDevice(region));
}

void PaintOval(GraphicsPort& port, const LongRect& rect) {
  FillWithPen(port, DeviceOval(port, rect));
}

void FillRectSolid(GraphicsPort& port, const LongRect& rect, RGB16Color color) {
  FillSolid(port, port.ToDevice(Region(rect)), color);
}

void PaintRectWithForeColor(GraphicsPort& port, const LongRect& rect) {
  FillRectSolid(port, rect, port.State().foreColor);
}

void EraseRectToBackColor(GraphicsPort& port, const LongRect& rect) {
  FillRectSolid(port, rect, port.State().backColor);
}

void FillRectWithPattern(GraphicsPort& port, const LongRect& rect, const Pattern& pattern) {
  FillRegionWithPattern(port, rect, pattern);
}

void FillRegionWithPattern(GraphicsPort& port, const Region& region, const Pattern& pattern) {
  // The pen's own mode is passed over for kCopy, so the pattern's background pixels are painted
  // too.
  Fill(port, port.ToDevice(region), pattern, PenMode::kCopy);
}

void FillOvalWithPattern(GraphicsPort& port, const LongRect& rect, const Pattern& pattern) {
  Fill(port, DeviceOval(port, rect), pattern, PenMode::kCopy);
}

void InvertRegion(GraphicsPort& port, const Region& region) {
  port.PaintRows(port.ToDevice(region), [](LongPoint, std::span<Pixel> pixels) {
    for (Pixel& pixel : pixels) pixel ^= 0xFFFFFF;
  });
}
