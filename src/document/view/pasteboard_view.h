#pragma once

#include <memory>

#include "framework/views/view.h"

class TImageView;

// The grey ground that the image lies on, in its middle and with a thin black line around it. The mouse does
// on it what it does on the image, and the wheel with Ctrl zooms.
class TPasteboardView : public TView {
public:
  explicit TPasteboardView(std::unique_ptr<TImageView> imageView);

  TImageView& ImageView() const { return imageView_; }
  // The size of the image with a margin around it, which is wider the more the image is magnified.
  LongPoint GetImageSizeWithMargin() const;

  // Fills the scroller; only in a direction in which the image does not fit is it larger, and has the margin.
  void AdjustFrame() override;
  bool DoWheel(LongPoint point, const platform::WheelEvent& event) override;
  void SetCursor(LongPoint point) override;
  bool WantsHover() const override { return true; }
  void DoMouseOver(LongPoint point, HoverPhase phase) override;

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void HighlightHook(GraphicsPort& port, const LongRect& area) override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override;

private:
  TImageView& imageView_;
  int wheelRest_ = 0;  // what a touch pad has turned short of a notch
};
