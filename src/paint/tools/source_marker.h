#pragma once

#include "document/view/image_overlay.h"
#include "platform/image.h"

// Shows the pixel that the copy stamp takes from. It has the same size at every magnification.
class TSourceMarker final : public TImageOverlay {
public:
  // In the middle of what is seen.
  explicit TSourceMarker(TImageView& view);

  // Always one of the image's. For these the view must still be there.
  LongPoint Pixel() const;
  void MoveTo(LongPoint pixel);
  // On its ring or inside.
  bool HitTest(LongPoint viewPoint) const;

private:
  LongRect Frame() const;
  Region Area() const override { return Frame(); }
  void Draw(GraphicsPort& port, const LongRect& area) override;

  platform::Image picture_;
  LongPoint pixel_;
};
