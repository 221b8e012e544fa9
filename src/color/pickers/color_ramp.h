#pragma once

#include "framework/controls/color_controls.h"

enum class RampKind {
  kColors,   // the hues across; from white through the full colour to black downwards
  kGreys,    // from white to black
  kBetween,  // from one end to the other
};

// A field of colours to pick from. A press, and each step of its drag, sends kEventRampColorPicked.
class TColorRamp : public TRampView, public ShowsColors {
public:
  using TRampView::TRampView;

  void SetKind(RampKind kind);
  void SetEnds(RGB16Color left, RGB16Color right);
  RGB16Color PickedColor() const { return picked_; }

  std::optional<RGB16Color> ColorAt(LongPoint point) const override;

  void SetCursor(LongPoint point) override;
  void TrackMousePhase(const TrackStep& step) override;

protected:
  void FillPixels(const LongRect& area, platform::Image& pixels) const override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override;

private:
  LongRect Field() const { return GetExtent().InsetByPoint({1, 1}); }
  // Beyond the field, that of its nearest edge.
  RGB16Color NearestColorTo(LongPoint point) const;

  RampKind kind_ = RampKind::kColors;
  RGB16Color left_ = kBlackColor;
  RGB16Color right_ = kWhiteColor;
  RGB16Color picked_;
};
