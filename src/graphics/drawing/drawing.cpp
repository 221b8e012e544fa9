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
  return pixel ^ (~middle & 0xFFFFFF) ^ (middle & 0xC0C0C0);
}

// What a pattern does to the pixels under it.
class Ink {
public:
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

void FillSolid(const Region& deviceArea, RGB16Color color) {
  GetCurrentPort().PaintRows(deviceArea, [pixel = ToPixel(color)](LongPoint, std::span<Pixel> pixels) {
    std::ranges::fill(pixels, pixel);
  });
}

void Fill(const Region& deviceArea, const Pattern& pattern, PenMode mode) {
  GraphicsPort& port = GetCurrentPort();
  const Ink ink(port.State(), pattern, mode);
  if (ink.IsPlainColor()) return FillSolid(deviceArea, port.State().foreColor);

  const platform::DeviceGrid grid = port.Grid();
  port.PaintRows(deviceArea, [&](LongPoint start, std::span<Pixel> pixels) {
    const int32_t v = grid.ToLogical(start.v);
    int32_t h = start.h;
    for (Pixel& pixel : pixels) pixel = ink.Over(pixel, {v, grid.ToLogical(h++)});
  });
}

void FillWithPen(const Region& deviceArea) {
  Fill(deviceArea, CurrentPortState().pen.pattern, CurrentPortState().pen.mode);
}

// Slanted lines and ovals are shaped in device pixels, so that they are as smooth as the screen allows.
LongPoint DeviceNib() {
  return GetCurrentPort().Grid().ToDevice(CurrentPortState().pen.size);
}

LongRect DeviceLimit() {
  return GetCurrentPort().DeviceClip().Bounds();
}

Region DeviceOval(const LongRect& rect) {
  return OvalRegion(GetCurrentPort().ToDevice(rect), DeviceLimit());
}

}  // namespace

RGB16Color GetForeColorRGB() {
  return CurrentPortState().foreColor;
}

RGB16Color GetBackColorRGB() {
  return CurrentPortState().backColor;
}

void SetForeColorRGB(RGB16Color color) {
  CurrentPortState().foreColor = color;
}

void SetBackColorRGB(RGB16Color color) {
  CurrentPortState().backColor = color;
}

PenState GetPenState() {
  return CurrentPortState().pen;
}

void SetPenState(const PenState& pen) {
  CurrentPortState().pen = pen;
}

void SetPenSize(LongPoint size) {
  CurrentPortState().pen.size = size;
}

void SetPenMode(PenMode mode) {
  CurrentPortState().pen.mode = mode;
}

void SetPenPattern(const Pattern& pattern) {
  CurrentPortState().pen.pattern = pattern;
}

void ResetPenState() {
  CurrentPortState().pen = {.location = CurrentPortState().pen.location};
}

void MovePenTo(LongPoint point) {
  CurrentPortState().pen.location = point;
}

void MovePenBy(LongPoint distance) {
  CurrentPortState().pen.location += distance;
}

void DrawLineTo(LongPoint point) {
  const GraphicsPort& port = GetCurrentPort();
  const PenState pen = GetPenState();
  if (point.v == pen.location.v || point.h == pen.location.h) {
    PaintRegion(LongRect::FromPoints(pen.location, point).PlusSides(LongRect::OfSize(pen.size)));
  } else {
    FillWithPen(LineRegion(port.ToDevice(pen.location), port.ToDevice(point), DeviceNib(), DeviceLimit()));
  }
  MovePenTo(point);
}

void DrawLineBy(LongPoint distance) {
  DrawLineTo(CurrentPortState().pen.location + distance);
}

void FrameRectWithPen(const LongRect& rect) {
  PaintRegion(Region(rect) - rect.InsetByPoint(CurrentPortState().pen.size));
}

void FrameRegion(const Region& region) {
  PaintRegion(RegionOutline(region, CurrentPortState().pen.size));
}

void FrameOvalByMidpoint(const LongRect& rect) {
  FillWithPen(OvalOutline(GetCurrentPort().ToDevice(rect), DeviceNib(), DeviceLimit()));
}

void PaintRegion(const Region& region) {
  FillWithPen(GetCurrentPort().ToDevice(region));
}

void PaintOval(const LongRect& rect) {
  FillWithPen(DeviceOval(rect));
}

void FillRectSolid(const LongRect& rect, RGB16Color color) {
  FillSolid(GetCurrentPort().ToDevice(Region(rect)), color);
}

void PaintRectWithForeColor(const LongRect& rect) {
  FillRectSolid(rect, CurrentPortState().foreColor);
}

void EraseRectToBackColor(const LongRect& rect) {
  FillRectSolid(rect, CurrentPortState().backColor);
}

void FillRectWithPattern(const LongRect& rect, const Pattern& pattern) {
  FillRegionWithPattern(rect, pattern);
}

void FillRegionWithPattern(const Region& region, const Pattern& pattern) {
  Fill(GetCurrentPort().ToDevice(region), pattern, PenMode::kCopy);
}

void FillOvalWithPattern(const LongRect& rect, const Pattern& pattern) {
  Fill(DeviceOval(rect), pattern, PenMode::kCopy);
}

void InvertRegion(const Region& region) {
  GraphicsPort& port = GetCurrentPort();
  port.PaintRows(port.ToDevice(region), [](LongPoint, std::span<Pixel> pixels) {
    for (Pixel& pixel : pixels) pixel ^= 0xFFFFFF;
  });
}
