/*
 * Keeps the state of an imagined mouse, pen and keyboard and sends Qt the events that real ones
 * would cause. The pointer's position, the button, the window that was pressed and the held keys
 * last from call to call, so a drag is a press, some moves and a release. Mouse events go through
 * one method, which picks the window and, while a pen is held, sends a tablet event ahead of each.
 * Key events go to the open popup, else to the window with the focus, and there must be one;
 * CanType tells.
 */
#include "platform/testing/hands.h"

#include <gtest/gtest.h>

#include <climits>
#include <utility>

#include <QApplication>
#include <QStyleHints>
#include <QTabletEvent>
#include <QWheelEvent>
#include <QWidget>

#include "platform/menu.h"
#include "platform/qt/input/keys.h"
#include "platform/qt/input/loop.h"
#include "platform/qt/windows/desktop_peer.h"
#include "platform/testing/finder.h"

// Qt exports these for its own test library.
QT_BEGIN_NAMESPACE
void qt_handleMouseEvent(QWindow* window, const QPointF& local, const QPointF& global, Qt::MouseButtons state,
                         Qt::MouseButton button, QEvent::Type type, Qt::KeyboardModifiers modifiers,
                         int timestamp);
void qt_handleKeyEvent(QWindow* window, QEvent::Type type, int key, Qt::KeyboardModifiers modifiers,
                       const QString& text, bool autoRepeat, ushort count);
QT_END_NAMESPACE

namespace platform {
namespace {

QWindow* WindowWithKeyboard() {
  const QWidget* popup = QApplication::activePopupWidget();
  return popup ? popup->windowHandle() : QGuiApplication::focusWindow();
}

Qt::KeyboardModifiers FlagOf(Key key) {
  return qt::ToQtModifiers(
      {.shift = key == Key::kShift, .control = key == Key::kControl, .alt = key == Key::kAlt});
}

// The key's value serves as its character: 'A' gives "a", with Shift "A", and with Control no text
// at all.
QString TextOf(Key key, Qt::KeyboardModifiers modifiers) {
  if (key == Key::kReturn || key == Key::kEnter) return "\r";
  if (key == Key::kTab) return "\t";
  if (!IsCharacterKey(key) || modifiers.testFlag(Qt::ControlModifier)) return {};
  const auto character = static_cast<char32_t>(key);
  const QString text = QString::fromUcs4(&character, 1);
  return modifiers.testFlag(Qt::ShiftModifier) ? text : text.toLower();
}

}  // namespace

bool Hands::CanType() {
  return WindowWithKeyboard() && WindowWithKeyboard()->isVisible();
}

bool Hands::ReturnKeyboard() {
  const QWindow* holder = QGuiApplication::focusWindow();
  QWidget* front = finder::FrontWidget();
  // Nothing is done while a visible window has the keyboard or a menu is open, for an open menu
  // needs it.
  if ((holder && holder->isVisible()) || !front || IsMenuOpen()) return false;
  front->windowHandle()->requestActivate();
  // The activation arrives as an event, so events are fetched before the focus is compared.
  qt::FetchEvents();
  return QGuiApplication::focusWindow() != holder;
}

// A popup gets the mouse first, then the window where the button went down, even if the pointer
// has left it, and last the window under the pointer. If the pressed window is destroyed,
// `grabber_` turns null and the search goes on below the pointer.
QWindow* Hands::WindowWithMouse() const {
  if (const QWidget* popup = QApplication::activePopupWidget()) return popup->windowHandle();
  if (grabber_) return grabber_;
  const QWidget* under = qt::TopLevelAt(pointer_);
  return under ? under->windowHandle() : nullptr;
}

void Hands::SendMouse(QEvent::Type type, Qt::MouseButton button) {
  QWindow* window = WindowWithMouse();
  // Qt must hear of a release even if its window is gone.
  if (!window && type == QEvent::MouseButtonRelease) window = QGuiApplication::topLevelWindows().value(0);
  if (!window) return;
  // A stamp ties a tablet's event to those of the mouse; 0 stands for "now".
  const int timestamp = pen_ ? int(Now().time_since_epoch() / std::chrono::milliseconds(1) % INT_MAX) + 1 : 0;
  // The remainder plus 1 keeps the stamp between 1 and INT_MAX, so a pen's stamp is not mistaken
  // for "now".
  if (pen_) SendTablet(*window, type, button, timestamp);
  qt_handleMouseEvent(window, window->mapFromGlobal(pointer_), pointer_, button_, button, type,
                      heldKeys_ | heldWithButton_, timestamp);
}

void Hands::SendTablet(QWindow& window, QEvent::Type mouseType, Qt::MouseButton button, int timestamp) {
  using Kind = QPointingDevice::PointerType;
  const QPointingDevice device(QStringLiteral("pen"), 1, QInputDevice::DeviceType::Stylus,
                               pen_->tip == PenTip::kEraser ? Kind::Eraser : Kind::Pen,
                               QInputDevice::Capability::Pressure, 1, 1);
  const QEvent::Type change =
      mouseType == QEvent::MouseButtonPress ? QEvent::TabletPress : QEvent::TabletRelease;
  // A pen that hovers has no pressure. A release counts as hovering too, because `button_` is
  // already cleared by then.
  const double pressure = HoldsButton() ? double(pen_->pressure) / kFullPressure : 0;
  QTabletEvent event(mouseType == QEvent::MouseMove ? QEvent::TabletMove : change, &device,
                     window.mapFromGlobal(pointer_), pointer_, pressure, 0, 0, 0, 0, 0,
                     heldKeys_ | heldWithButton_, button, button_);
  event.setTimestamp(timestamp);
  QCoreApplication::sendEvent(&window, &event);
  // Qt makes mouse events from a pen only when the tablet event was left unaccepted; the mouse
  // event sent next imitates that.
  EXPECT_FALSE(event.isAccepted()) << "Qt would send no mouse event for the pen";
}

void Hands::MoveTo(QPoint screenPoint) {
  pointer_ = screenPoint;
  SendMouse(QEvent::MouseMove, Qt::NoButton);
}

void Hands::PressButton(MouseButton button, Modifiers modifiers, int clicks) {
  button_ = qt::ToQtButton(button);
  heldWithButton_ = qt::ToQtModifiers(modifiers);
  // Found before the press is sent, since the press may open or close windows; later moves and the
  // release belong to this one.
  grabber_ = WindowWithMouse();

  // The script decides what is a double click, not the speed of the machine.
  QStyleHints& hints = *QGuiApplication::styleHints();
  const int interval = hints.mouseDoubleClickInterval();
  // With an interval of 0 a press does not pair with the one before it. For the second press of a
  // double click the interval stays, and Qt does the pairing.
  if (clicks == 1) hints.setMouseDoubleClickInterval(0);
  SendMouse(QEvent::MouseButtonPress, button_);
  hints.setMouseDoubleClickInterval(interval);
}

void Hands::ReleaseButton() {
  // The button is cleared before the event is built, as Qt expects the state at a release to lack
  // the released button. The window and modifiers are cleared afterwards because the event still
  // needs them.
  SendMouse(QEvent::MouseButtonRelease, std::exchange(button_, Qt::NoButton));
  grabber_ = nullptr;
  heldWithButton_ = {};
}

void Hands::Click(QPoint screenPoint, Modifiers modifiers, MouseButton button) {
  MoveTo(screenPoint);
  PressButton(button, modifiers);
  ReleaseButton();
}

void Hands::TurnWheel(int notches, Modifiers modifiers) {
  QWindow* window = WindowWithMouse();
  if (!window) return;
  // Each notch is an event of its own, as from a real wheel: -3 sends three events, each one notch
  // in the negative direction.
  for (int notch = 0; notch < std::abs(notches); ++notch) {
    QWheelEvent event(window->mapFromGlobal(pointer_), pointer_, {},
                      {0, notches > 0 ? WheelEvent::kNotch : -WheelEvent::kNotch}, button_,
                      heldKeys_ | qt::ToQtModifiers(modifiers), Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(window, &event);
  }
}

void Hands::SendKey(QEvent::Type type, Key key, Modifiers modifiers, const QString& text) {
  const Qt::KeyboardModifiers held = heldKeys_ | qt::ToQtModifiers(modifiers);
  // Qt reports Shift+Tab as a key of its own, Backtab.
  const int qtKey = key == Key::kTab && held.testFlag(Qt::ShiftModifier) ? Qt::Key_Backtab : qt::ToQtKey(key);
  qt_handleKeyEvent(WindowWithKeyboard(), type, qtKey, held, text.isEmpty() ? TextOf(key, held) : text, false,
                    1);
}

void Hands::KeyDown(Key key, Modifiers modifiers, const QString& text) {
  SendKey(QEvent::KeyPress, key, modifiers, text);
  // Added after the event, so the press of Shift does not yet carry the Shift flag but the keys
  // that follow do.
  heldKeys_ |= FlagOf(key);
}

// Repeats a key that is already down; the held modifiers stay as they are.
void Hands::RepeatKey(Key key) {
  qt_handleKeyEvent(WindowWithKeyboard(), QEvent::KeyPress, qt::ToQtKey(key), heldKeys_,
                    TextOf(key, heldKeys_), true, 1);
}

void Hands::KeyUp(Key key, Modifiers modifiers) {
  SendKey(QEvent::KeyRelease, key, modifiers, {});
  heldKeys_ &= ~FlagOf(key);
}

void Hands::Press(Key key, Modifiers modifiers, const QString& text) {
  KeyDown(key, modifiers, text);
  KeyUp(key, modifiers);
  // The modifiers are let go as well, or the program would take them for held ever after.
  const std::pair<bool, Key> others[] = {
      {modifiers.shift, Key::kShift}, {modifiers.control, Key::kControl}, {modifiers.alt, Key::kAlt}};
  for (const auto& [wasHeld, modifier] : others) {
    // Press(S) with Control sends S down, S up and Control up. A modifier that KeyDown put down
    // earlier is left held.
    if (wasHeld && !(heldKeys_ & FlagOf(modifier))) KeyUp(modifier);
  }
}

}  // namespace platform
