#pragma once

#include <string>
#include <string_view>

#include "codes/framework/controls.h"
#include "framework/controls/control_host.h"
#include "platform/controls/buttons.h"

// What push buttons, check boxes and radio buttons share. In a title, '&' marks the mnemonic.
class TTitledControl : public TNativeControl {
public:
  std::string GetControlTitle() const { return button_->Caption(); }
  void SetControlTitle(std::string_view title) { button_->SetCaption(title); }

protected:
  using TNativeControl::TNativeControl;

  template <std::derived_from<platform::Button> Button>
  Button& MakeButton() {
    Button& button = MakeControl<Button>();
    button.onClick = [this] { SendHit(); };
    button_ = &button;
    return button;
  }

private:
  platform::Button* button_ = nullptr;
};

// Sends kEventButtonHit. Escape presses the one called kCancelItem; see TDialogView for Enter.
class TButton : public TTitledControl {
public:
  explicit TButton(ViewRecord& record);

  void SetDefault(bool isDefault) { button_.SetDefault(isDefault); }

private:
  platform::PushButton& button_;
};

// Sends kEventCheckBoxHit when it has flipped.
class TCheckBox : public TTitledControl {
public:
  explicit TCheckBox(ViewRecord& record);

  bool IsChecked() const { return box_.IsChecked(); }
  void SetChecked(bool checked) { box_.SetChecked(checked); }

private:
  platform::CheckBox& box_;
};

// Turns itself on and sends kEventRadioHit; the cluster around it turns the others off. One that its record
// turns on sends the event once when it is made.
class TRadio : public TTitledControl {
public:
  explicit TRadio(ViewRecord& record);

  bool IsOn() const { return radio_.IsOn(); }
  void SetOn(bool on) { radio_.SetOn(on); }

  void DoPostCreate() override;

protected:
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;
  void AttachToWindow() override;

private:
  platform::RadioButton& radio_;
};

// A button that its subviews or a subclass draw. It is inverted while pressed, and sends kEventButtonHit.
class TPictureButton : public TControl {
public:
  explicit TPictureButton(ViewRecord& record) : TControl(record, kEventButtonHit) {}

  void TrackMousePhase(const TrackStep& step) override;

protected:
  void HighlightHook(GraphicsPort& port, const LongRect& area) override;

private:
  bool pressed_ = false;
};
