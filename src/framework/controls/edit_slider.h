#pragma once

#include <cstdint>
#include <vector>

#include "codes/framework/controls.h"
#include "framework/controls/cluster.h"
#include "framework/controls/number_text.h"
#include "platform/controls/slider_scale.h"

class TFixedPoint;
class TSlider;

struct EditSliderSettings {
  NumberRange range;
  NumberFormat format = {};
  bool required = true;
};

// A cluster that keeps the TSlider and the TFixedPoint among its subviews in step.
//
// Once it is attached it speaks for both: it sends kEventSliderMoved, once, for each new value from the user,
// and repeats kEventTextEdited and the slider's other events as its own. One that nobody attaches takes
// the settings and the value of its field when it opens, and adds no events.
class TEditSlider : public TCluster {
public:
  using TCluster::TCluster;

  void Attach(const EditSliderSettings& settings);
  void SetRange(int32_t minimum, int32_t maximum);
  int32_t GetValue() const;
  void SetValue(int32_t value);
  // Pixels along the track.
  void SetSliderPosition(int32_t position);

  // Disabled, it shows neither number nor thumb, and keeps its value.
  void SetEnabled(bool enabled) override;
  void Open() override;

protected:
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;
  // None: the slider is linear.
  virtual std::vector<platform::SliderScale::Breakpoint> Breakpoints(const EditSliderSettings&,
                                                                     int32_t /*length*/) const {
    return {};
  }

  TFixedPoint& Field() const;
  TSlider& Slider() const;

private:
  void Apply(const EditSliderSettings& settings);
  void UpdateField();
  void FieldEvent(EventNumber number);
  void SliderEvent(EventNumber number);
  void Repeat(EventNumber number);

  bool attached_ = false;
  bool required_ = false;
};

// Gives the small values of some wide ranges a pixel each, and squeezes the large ones.
class TEditSlider2 : public TEditSlider {
public:
  using TEditSlider::TEditSlider;

protected:
  std::vector<platform::SliderScale::Breakpoint> Breakpoints(const EditSliderSettings& settings,
                                                             int32_t length) const override;
};

// Attaches the edit slider of this name and gives it its first value.
TEditSlider& MakeEditSlider(TView& dialog, FourCharCode identifier, const EditSliderSettings& settings,
                            int32_t value);
