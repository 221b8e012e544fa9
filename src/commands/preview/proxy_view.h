#pragma once

#include "document/view/image_view.h"

// A piece of a photo at actual size, in a scroller of a dialog. A drag moves it.
class TProxyView : public TImageView {
public:
  explicit TProxyView(TImageDocument& document);

  // Brings this pixel of the image into the middle.
  void ShowPoint(LongPoint pixel);

  void Open() override;
  void SetCursor(LongPoint point) override;

protected:
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& press) override;

private:
  LongPoint middle_;
};
