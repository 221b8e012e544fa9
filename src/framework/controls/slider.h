#pragma once

#include <cstdint>

#include "codes/framework/controls.h"
#include "framework/controls/control_host.h"
#include "platform/controls/slider.h"

// It is vertical if its frame is higher than wide. It sends kEventSliderMoved; kEventSliderRested and then
// kEventSliderStillResting while a thumb is held still; and kEventSliderRested and kEventSliderReleased when
// the user lets go.
class TSlider : public TNativeControl {
public:
  explicit TSlider(ViewRecord& record);

  void SetRange(int32_t minimum, int32_t maximum) { slider_.SetRange(minimum, maximum); }
  int32_t GetValue() const { return slider_.Value(); }
  void SetValue(int32_t value) { slider_.SetValue(value); }
  // Pixels along the track.
  void SetPosition(int32_t position) { SetValue(slider_.Scale().ValueAt(position)); }

  // For breakpoints, further thumbs and pairs.
  platform::Slider& Model() const { return slider_; }

private:
  platform::Slider& slider_;
};
