#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>

#include "core/geometry.h"
#include "core/weak_ref.h"
#include "platform/font.h"
#include "platform/input.h"

class QWidget;

namespace platform {

class Window;

// A widget of the toolkit that lies above the content of a window. It keeps its text and state while it
// is in no window, and it may outlive the one it is in.
//
// Handlers (the members called on...) hear only of what the user did, never of the program's own calls.
// They run from the event loop, so they may fail, open a dialog or destroy the control.
//
// Tab visits the controls of a window in the order in which they entered it. In a caption, '&' stands
// before the mnemonic letter and "&&" for an ampersand.
class Control : public TWeakTarget {
public:
  virtual ~Control();

  // Null takes it out of its window.
  void SetWindow(Window* window);
  // In the coordinates of the window's content.
  void SetBounds(const LongRect& bounds);
  LongRect Bounds() const;

  // A new control is shown and enabled.
  void SetShown(bool shown);
  bool IsShown() const { return shown_; }
  void SetEnabled(bool enabled);
  bool IsEnabled() const;

  void SetFont(const FontSpec& font);
  void SetToolTip(std::string_view text);
  // What it belongs to, for a screen reader.
  void SetHeading(std::string_view heading);

  // Asks nobody: `mayLeave` is for the user's moves.
  void TakeFocus();
  // Whether it has the keyboard whenever its desktop window is the active one.
  bool HasFocus() const;

  // The user has moved the focus here.
  std::function<void()> onFocus;
  // Asked while the control has the focus, before the user moves it or works any other control but the
  // Cancel button. False drops that input.
  std::function<bool()> mayLeave;
  // Sees each key press first while the control has the focus. True takes the key.
  std::function<bool(const KeyEvent&)> onKey;

protected:
  explicit Control(std::unique_ptr<QWidget> widget);

  QWidget& Widget() const { return *widget_; }

  // For the toolkit's callbacks. What they queue is dropped if the control goes first.
  void PostWhileAlive(std::function<void()> action);
  // `handler` is a member of this control.
  template <typename... Arguments>
  void Notify(const std::function<void(Arguments...)>& handler, std::type_identity_t<Arguments>... values) {
    PostWhileAlive([&handler, values...] {
      if (auto call = handler) call(values...);  // a copy, for the call may destroy the control
    });
  }

private:
  friend class ControlInput;
  class Watcher;

  static Control* Of(const QWidget* widget);
  void Describe();

  // How the control takes part in the keyboard handling of its window.
  virtual std::string Caption() const { return {}; }
  virtual bool KeepsKey(const KeyEvent&) const { return false; }

  std::unique_ptr<QWidget> widget_;
  std::unique_ptr<Watcher> watcher_;
  bool shown_ = true;
  std::string heading_;
  std::string toolTip_;
};

}  // namespace platform
