#include "framework/controls/slider.h"

#include "codes/framework/controls.h"

using Rest = platform::Slider::Rest;

TSlider::TSlider(ViewRecord& record)
    : TNativeControl(record, kEventSliderMoved),
      slider_(MakeControl<platform::Slider>(Size().v > Size().h ? Orientation::kVertical
                                                                : Orientation::kHorizontal)) {
  slider_.onMove = [this](int thumb) { Send(kEventSliderMoved, thumb); };
  slider_.onRest = [this](int thumb, Rest rest) {
    Send(rest == Rest::kFirst ? kEventSliderRested : kEventSliderStillResting, thumb);
  };
  slider_.onRelease = [this](int thumb) { Send(kEventSliderReleased, thumb); };
}

void TSlider::Send(EventNumber number, int thumb) {
  activeThumb_ = thumb;
  HandleEvent(number, this);
}
