/*
 * Keeps a number field and a slider showing one value, and passes the user's changes on as events
 * of the cluster. The slider holds the value; the field shows it as text through UpdateField.
 * DoEvent sorts incoming events by sender: typing moves the slider, and moving the slider rewrites
 * the field. Repeat forwards nothing until Attach has run.
 */
#include "framework/controls/edit_slider.h"

#include "codes/framework/controls.h"
#include "framework/controls/number_field.h"
#include "framework/controls/slider.h"

TFixedPoint& TEditSlider::Field() const {
  return RequirePart<TFixedPoint>(*this);
}

TSlider& TEditSlider::Slider() const {
  return RequirePart<TSlider>(*this);
}

void TEditSlider::Attach(const EditSliderSettings& settings) {
  Apply(settings);
  // Set last, so that events stirred up by the first Apply are not repeated.
  attached_ = true;
}

void TEditSlider::Apply(const EditSliderSettings& settings) {
  required_ = settings.required;
  TFixedPoint& field = Field();
  // A disabled field is kept empty, so it must not be required at the same time.
  field.SetRequired(required_ && IsEnabled());
  field.SetDecimals(settings.format.decimals);
  field.SetDropTrailingZeros(settings.format.dropTrailingZeros);
  field.SetShowPlusSign(settings.format.showPlusSign);
  SetRange(settings.range.minimum, settings.range.maximum);
  platform::Slider& model = Slider().Model();
  model.SetBreakpoints(Breakpoints(settings, model.Scale().length));
}

void TEditSlider::SetRange(int32_t minimum, int32_t maximum) {
  Slider().SetRange(minimum, maximum);
  Field().SetRange(minimum, maximum);
}

int32_t TEditSlider::GetValue() const {
  return Slider().GetValue();
}

void TEditSlider::SetValue(int32_t value) {
  Slider().SetValue(value);
  UpdateField();
}

void TEditSlider::SetSliderPosition(int32_t position) {
  Slider().SetPosition(position);
  UpdateField();
}

void TEditSlider::SetEnabled(bool enabled) {
  TFixedPoint& field = Field();
  // Typed text is committed first, because UpdateField below clears the field.
  if (!enabled && field.IsEdited()) field.CommitValue();
  TCluster::SetEnabled(enabled);
  SetDimmed(!enabled);
  for (const auto& part : SubViews()) part->SetEnabled(enabled);
  field.SetRequired(required_ && enabled);
  UpdateField();
}

void TEditSlider::Open() {
  if (!attached_) {
    const TFixedPoint& field = Field();
    Apply({field.GetRange(), field.GetFormat(), field.IsRequired()});
    SetValue(field.GetValue());
  }
  TCluster::Open();
}

void TEditSlider::UpdateField() {
  TFixedPoint& field = Field();
  field.SetText(IsEnabled() ? FormatFixedNumber(GetValue(), field.GetFormat()) : "");
}

void TEditSlider::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  if (source == &Field()) FieldEvent(number);
  if (source == &Slider()) SliderEvent(number);
  TCluster::DoEvent(number, source, event);
}

void TEditSlider::FieldEvent(EventNumber number) {
  // The value goes to the slider alone: the cluster's own SetValue would also reformat the text
  // while the user is still typing.
  if (number == kEventNumberTyped || number == kEventNumberSet) Slider().SetValue(Field().GetValue());
  if (number == kEventNumberTyped) Repeat(kEventSliderMoved);
  if (number == kEventTextEdited) Repeat(number);
}

void TEditSlider::SliderEvent(EventNumber number) {
  switch (number) {
    case kEventSliderMoved: UpdateField(); break;
    case kEventSliderReleased:
      // After a drag the user can type at once; who works the slider by keyboard stays there.
      if (!Slider().HasKeyboardFocus()) Field().SelectAll();
      break;
    case kEventSliderRested:
    case kEventSliderStillResting: break;
    default: return;
  }
  Repeat(number);
}

void TEditSlider::Repeat(EventNumber number) {
  if (attached_) HandleEvent(number, this);
}

std::vector<platform::SliderScale::Breakpoint> TEditSlider2::Breakpoints(const EditSliderSettings& settings,
                                                                         int32_t length) const {
  // Each breakpoint pairs a pixel with a value. For 1 to 500, {99, 100} gives the first hundred
  // values a pixel each, {149, 200} puts the next 100 on 50 pixels, and later stretches are
  // steeper still. The length tests make sure that the last breakpoint fits on the track.
  const auto [minimum, maximum] = settings.range;
  const int decimals = settings.format.decimals;
  if (decimals == 1 && minimum == 1 && maximum == 2500 && length > 172) {
    return {{49, 50}, {74, 100}, {114, 500}, {164, 1000}, {170, 1300}};
  }
  if (decimals != 0) return {};
  if (minimum == 1 && maximum == 500 && length >= 180) return {{99, 100}, {149, 200}, {165, 280}, {177, 400}};
  if (minimum == 0 && maximum == 255 && length > 180) return {{150, 150}, {175, 200}, {178, 215}};
  if (minimum == 1 && maximum == 999 && length > 182) {
    return {{49, 50}, {74, 100}, {114, 300}, {180, 960}, {181, 980}};
  }
  // Catches the other whole-number ranges, so it must follow the special cases. With a minimum of
  // 1, pixel 127 shows 128.
  if ((minimum == 0 || minimum == 1) && maximum > 128 && length > 128) return {{128 - minimum, 128}};
  return {};
}

TEditSlider& MakeEditSlider(TView& dialog, FourCharCode identifier, const EditSliderSettings& settings,
                            int32_t value) {
  auto& slider = dialog.RequireSubView<TEditSlider>(identifier);
  // Range and format must be in place before the value, which is written to both parts.
  slider.Attach(settings);
  slider.SetValue(value);
  return slider;
}
