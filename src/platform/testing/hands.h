#pragma once

#include <optional>

#include <QPoint>
#include <QPointer>
#include <QWindow>

#include "platform/input.h"

namespace platform {

// Mouse and keyboard of the script: they feed Qt where the desktop's input enters it.
class Hands {
public:
  bool HoldsButton() const { return button_ != Qt::NoButton; }
  // False while the desktop has given no window the keyboard.
  static bool CanType();
  // The display in memory gives a menu the keyboard and, unlike a desktop, never gives it back. Answers
  // whether there was anything to do.
  static bool ReturnKeyboard();

  // What moves the pointer from now on: a pen on a tablet, or else the mouse.
  void Hold(std::optional<Pen> pen) { pen_ = pen; }
  void MoveTo(QPoint screenPoint);
  // `clicks` is 2 for the second press of a double click.
  void PressButton(MouseButton button, Modifiers modifiers, int clicks = 1);
  void ReleaseButton();
  void Click(QPoint screenPoint, Modifiers modifiers = {}, MouseButton button = MouseButton::kLeft);
  void TurnWheel(int notches, Modifiers modifiers);

  void KeyDown(Key key, Modifiers modifiers = {}, const QString& text = {});
  void RepeatKey(Key key);
  void KeyUp(Key key, Modifiers modifiers = {});
  void Press(Key key, Modifiers modifiers = {}, const QString& text = {});

private:
  QWindow* WindowWithMouse() const;
  void SendMouse(QEvent::Type type, Qt::MouseButton button);
  void SendTablet(QWindow& window, QEvent::Type mouseType, Qt::MouseButton button, int timestamp);
  void SendKey(QEvent::Type type, Key key, Modifiers modifiers, const QString& text);

  QPoint pointer_;
  std::optional<Pen> pen_;
  Qt::MouseButton button_ = Qt::NoButton;
  QPointer<QWindow> grabber_;
  Qt::KeyboardModifiers heldKeys_;
  Qt::KeyboardModifiers heldWithButton_;
};

}  // namespace platform
