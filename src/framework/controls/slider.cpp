/*
 * Wraps a native slider and passes its callbacks on as control events, with the slider itself as
 * their source.
 */
#include "framework/controls/slider.h"

#include "codes/framework/controls.h"

using Rest = platform::Slider::Rest;

// The direction is settled here, from the size the base class has by now; a square frame gives a
// horizontal slider.
TSlider::TSlider(ViewRecord& record)
    : TNativeControl(record, kEventSliderMoved),
      slider_(MakeControl<platform::Slider>(Size().v > Size().h ? Orientation::kVertical
                                                                : Orientation::kHorizontal)) {
  slider_.onMove = [this](int /*thumb*/) { HandleEvent(kEventSliderMoved, this); };
  slider_.onRest = [this](int /*thumb*/, Rest rest) {
    HandleEvent(rest == Rest::kFirst ? kEventSliderRested : kEventSliderStillResting, this);
  };
  slider_.onRelease = [this](int /*thumb*/) { HandleEvent(kEventSliderReleased, this); };
}
