#pragma once

#include <functional>

#include "core/counted.h"
#include "core/geometry.h"
#include "core/signal.h"
#include "graphics/paths/edge_buffer.h"
#include "pixels/pixel_buffer.h"

enum class AntiAlias { kNo, kYes };

// Geometry in the image's subpixels, shown as an outline and rendered as a mask.
class TShape : public TCountedObject {
public:
  virtual LongRect GetSubpixelBounds() const = 0;
  // In whole pixels, rounded outward. `zoom` is a view's magnification.
  LongRect GetBounds() const { return GetZoomedBounds(1); }
  LongRect GetZoomedBounds(int zoom) const;
  // The view's pixels that the outline can touch: all of it, or its part in a rectangle of subpixels.
  LongRect GetZoomedOutlineBounds(int zoom) const {
    return GetZoomedOutlineBounds(zoom, GetSubpixelBounds());
  }
  LongRect GetZoomedOutlineBounds(int zoom, const LongRect& part) const;

  // `clip` is in the port's pixels; markers may be drawn beyond it.
  virtual void DrawOutline(MaskPort& port, const LongRect& clip) const = 0;
  // Replaces the pixels within GetBounds() of an 8-bit buffer, and no others.
  virtual void RenderMask(TPixelBuffer& mask, AntiAlias antiAlias) const = 0;

  // After every edit, with the subpixels in which the outline has changed. That rectangle may have no width
  // or height.
  Signal<const LongRect&> changed;

protected:
  // How many pixels the outline reaches beyond the geometry, at any zoom.
  virtual int OutlineMargin() const { return 1; }
  void ApplyShapeChange(const LongRect& part, const std::function<void()>& edit);
};

using ShapeRef = TCountedRef<TShape>;

// Its outline is dotted, and its mask takes every pixel that it touches.
class TRectShape : public TShape {
public:
  explicit TRectShape(const LongRect& subpixels) : rect_(subpixels) {}

  LongRect GetSubpixelBounds() const override { return rect_; }
  void DrawOutline(MaskPort& port, const LongRect& clip) const override;
  void RenderMask(TPixelBuffer& mask, AntiAlias antiAlias) const override;

private:
  LongRect rect_;
};

// Inscribed in a rectangle of whole pixels. It has no outline: its tracker draws one.
class TEllipseShape : public TShape {
public:
  explicit TEllipseShape(const LongRect& pixels) : rect_(pixels) {}

  LongRect GetSubpixelBounds() const override;
  void DrawOutline(MaskPort&, const LongRect&) const override {}
  void RenderMask(TPixelBuffer& mask, AntiAlias antiAlias) const override;

private:
  LongRect rect_;
};

// The base of all shapes that are filled from their edges.
class TEdgeShape : public TShape {
public:
  void RenderMask(TPixelBuffer& mask, AntiAlias antiAlias) const override;

  FillRule fillRule = FillRule::kNonZero;

protected:
  // Closed outlines. Called from several threads at once.
  virtual void AddEdges(EdgeBuffer& edges) const = 0;
};
