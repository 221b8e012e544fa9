#pragma once

#include "core/fixed_point.h"
#include "pixels/masks/shape.h"
#include "pixels/pixel_buffer.h"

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
