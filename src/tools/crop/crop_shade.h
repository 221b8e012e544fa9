#pragma once

#include "document/view/image_overlay.h"
#include "pixels/transform/perspective.h"

// Dims what a frame would cut away. The corners count image pixels.
class TCropShade final : public TImageOverlay {
public:
  TCropShade(TImageView& view, const Quad& corners);

  void SetCorners(const Quad& corners);

private:
  Region Area() const override;
  void Draw(GraphicsPort& port, const LongRect& area) override;

  Quad corners_;
};
