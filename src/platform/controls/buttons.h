#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "platform/controls/control.h"

namespace platform {

// What all buttons share. A click does not move the focus, so typing goes on where it was.
class Button : public Control {
public:
  void SetCaption(std::string_view caption);
  std::string Caption() const override;

  // By mouse, space bar, mnemonic, Enter or Escape.
  std::function<void()> onClick;

protected:
  Button(std::unique_ptr<QWidget> widget, std::string_view caption);
};

class PushButton : public Button {
public:
  explicit PushButton(std::string_view caption = {});

  // Enter presses the default button, unless another push button has the focus. A window should have one.
  void SetDefault(bool isDefault);
  bool IsDefault() const;
  // Escape presses the Cancel button, and no field can refuse a click on it.
  void SetCancel(bool isCancel) { isCancel_ = isCancel; }
  bool IsCancel() const { return isCancel_; }

protected:
  PushButton(std::unique_ptr<QWidget> widget, std::string_view caption);

private:
  bool isCancel_ = false;
};

// Gives the keyboard something that the window draws and the mouse presses there: only its ring is seen.
class KeyboardButton : public PushButton {
public:
  KeyboardButton();

  // For a screen reader.
  void SetName(std::string_view name);
};

// Has flipped itself when `onClick` runs.
class CheckBox : public Button {
public:
  explicit CheckBox(std::string_view caption = {});

  void SetChecked(bool checked);
  bool IsChecked() const;
};

// Changes only by SetOn: whoever hears `onClick` turns it on and the others off.
class RadioButton : public Button {
public:
  explicit RadioButton(std::string_view caption = {});

  void SetOn(bool on);
  bool IsOn() const;

  // The radio buttons of a window that name the same object are one stop for Tab, and the arrow keys
  // click their way through them.
  void SetGroup(const void* group) { group_ = group; }
  const void* Group() const { return group_; }

private:
  const void* group_ = nullptr;
};

}  // namespace platform
