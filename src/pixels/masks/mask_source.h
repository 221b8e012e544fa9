#pragma once

#include "core/fixed_point.h"
#include "pixels/masks/shape.h"
#include "pixels/pixel_buffer.h"

class GraphicsPort;

// A mask that is not made yet. It can be rendered any number of times.
class TMaskSource : public TCountedObject {
public:
  // Outside them the mask is 0.
  virtual LongRect GetSourceBounds() const = 0;
  // Defines every pixel of an 8-bit buffer. Fills the progress step that is open, and Escape cancels.
  virtual void RenderInto(TPixelBuffer& mask) const = 0;
};

using MaskSourceRef = TCountedRef<TMaskSource>;

// `feather` is the radius of the blur in pixels, or 0.
MaskSourceRef NewFeatheredShapeSource(ShapeRef shape, AntiAlias antiAlias, Fixed feather);
// The buffer's pixels, or their inverse; what lies beyond it is 0 either way.
MaskSourceRef NewBufferMaskSource(PixelBufferRef buffer, Invert invert = Invert::kNo);

// A mask that is drawn in black on white, at several times its size.
class TDrawnMaskSource : public TMaskSource {
public:
  void RenderInto(TPixelBuffer& mask) const override;

protected:
  virtual int GetSupersampling() const = 0;
  // The port shows `tile`, in the mask's coordinates times the supersampling.
  virtual void DrawScaled(GraphicsPort& port, const LongRect& tile) const = 0;
};
