/*
 * Takes the inputs that the gate holds, one at a time, and sends each to a window of the program,
 * to Qt or to both. RouteNextInput picks the input, Route sorts it by kind and by whether its top
 * level can take it, and a function for each kind finds the receiver, asks the filters and
 * delivers. `press`, `capture` and `hovered` outlive a single input: a press fixes who gets the
 * moves and the release after it, and a capture outranks the press. A handler may run a dialog
 * whose loop routes further input through the same state, so windows are held weakly and the state
 * is read again after such calls.
 */
#include "platform/qt/input/input_router.h"

#include <utility>

#include <QAbstractButton>
#include <QApplication>
#include <QComboBox>
#include <QLineEdit>
#include <QMouseEvent>
#include <QWindow>

#include "platform/frame.h"
#include "platform/qt/bridge.h"
#include "platform/qt/input/control_input.h"
#include "platform/qt/input/gate.h"
#include "platform/qt/input/key_router.h"
#include "platform/qt/input/keys.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/windows/desktop_peer.h"
#include "platform/qt/windows/frame_peer.h"
#include "platform/qt/windows/window_peer.h"
#include "platform/repeat_input.h"

namespace platform::qt {
namespace {

using Part = InputTarget::Part;
using Action = MouseEvent::Action;

// From a press to its release, all mouse events go where the press went.
struct Press {
  MouseButton button = MouseButton::kNone;
  QPointer<QWidget> widget;
  QPointer<QObject> qtWindow;
  bool delivered = false;  // nobody refused it
};

// The first button that goes down sets it; a second one pressed meanwhile leaves it as it is.
Press press;
TWeakRef<Window> capture;
TWeakRef<Window> hovered;
// Set by a handler while its input is routed. RouteNextInput reads and clears it once Route
// returns.
bool repeatsInput = false;
TWeakRef<Window> keyOwner;

QWidget* WidgetUnder(const HeldInput& input, LongPoint screenPoint) {
  QWidget* child = input.topLevel->childAt(input.topLevel->mapFromGlobal(ToQPoint(screenPoint)));
  return child ? child : input.topLevel.data();
}

// A capture reaches no further than its desktop window, so an alert can always be answered.
bool IsCaptured(const HeldInput& input) {
  return capture && WidgetOf(*capture)->window() == input.topLevel;
}

// Null if the pressed widget was destroyed during the drag. What lies under the mouse does not
// take its place, or it would get a release without a press.
QWidget* MouseReceiver(const HeldInput& input, LongPoint screenPoint) {
  if (IsCaptured(input)) return WidgetOf(*capture);
  return press.button != MouseButton::kNone ? press.widget.data() : WidgetUnder(input, screenPoint);
}

// Works on a copy, so the caller can translate the same event again for another target. With the
// work area at (100, 50), the screen point (130, 90) becomes (30, 40).
template <typename Event>
Event SeenFrom(const InputTarget& target, Event event) {
  if (target.window) {
    event.point = target.window->FromScreen(event.screenPoint);
  } else if (target.part == Part::kWorkArea) {
    event.point = event.screenPoint - Frame::Current()->WorkArea().TopLeft();
  }
  return event;
}

// A disabled window refuses before any filter is asked. AskAll also answers kTaken when a filter
// destroyed the window, so after a false here target.window is still alive.
bool IsRefused(const InputEvent& event, const InputTarget& target) {
  if (target.window && !target.window->IsEnabled()) return true;
  return InputFilter::AskAll(event, target) == Verdict::kTaken;
}

// `hovered` changes before the old window hears of it. A handler that leads back here then finds
// the new value, and no window is told twice.
void SetHovered(Window* window) {
  if (hovered == window) return;
  const TWeakRef<Window> left = std::exchange(hovered, window);
  if (left) left->OnMouseLeave();
}

// Tells whoever draws what lies under the mouse; controls and borders hear it from Qt.
void Deliver(const QWidget* widget, const MouseEvent& event) {
  // Looked up anew, because the callers have run filters or Qt's own handling since they last
  // asked.
  const InputTarget target = TargetOf(widget);
  const MouseEvent local = SeenFrom(target, event);
  if (target.part == Part::kWorkArea) Frame::Current()->OnWorkAreaMouse(local);
  if (target.part != Part::kContent) return;
  switch (event.action) {
    case Action::kDown: return target.window->OnMouseDown(local);
    case Action::kUp: return target.window->OnMouseUp(local);
    case Action::kMove: return target.window->OnMouseMove(local);
  }
}

// Only documents and palettes come forward here. A press on a control in the active window leaves
// the focus alone, and OnMouseActivate may destroy the window, hence the second check.
void BringForward(const InputTarget& target, const MouseEvent& event) {
  const TWeakRef<Window> window = target.window;
  if (!window || (window->Kind() != WindowKind::kDocument && window->Kind() != WindowKind::kPalette)) return;
  if (window->IsActive()) {
    if (target.part != Part::kControl) window->FocusContent();
  } else if (window->OnMouseActivate(event) == Activation::kActivate && window) {
    window->Activate();
  }
}

// Everything here may run a dialog and destroy windows, so only the guarded pointer is trusted.
bool PreparePress(const QPointer<QWidget>& widget, const MouseEvent& event) {
  const InputTarget target = TargetOf(widget);
  const MouseEvent local = SeenFrom(target, event);
  // The filters and the controls may each destroy the widget, so it is checked after both. The
  // menus are refreshed only then, but still before Qt gets the press that opens one.
  if (IsRefused(local, target) || !widget || ControlsRefusePress(*widget) || !widget) return false;
  if (target.part == Part::kMenuBar && Frame::Current()) Frame::Current()->Peer().RefreshMenus();
  if (widget) BringForward(TargetOf(widget), local);
  return widget != nullptr;
}

// The press is noted before PreparePress, so a dialog that runs in there can forget it when the
// release goes by. `delivered` is set before Qt and the window hear of the press, so a release
// routed during those calls already counts as expected.
void RoutePress(const HeldInput& input, const MouseEvent& event) {
  Gate::Current()->FinishComposing();
  const QPointer<QWidget> widget = MouseReceiver(input, event.screenPoint);
  if (press.button == MouseButton::kNone) press = {event.button, widget, input.receiver};
  if (!PreparePress(widget, event)) return;
  // A dialog that ran meanwhile has seen the release go by: Qt would wait for another.
  if (press.button == MouseButton::kNone) return;

  press.delivered = true;
  if (!IsCaptured(input)) Gate::Current()->HandOn(input);
  Deliver(widget, event);
}

void RouteRelease(const HeldInput& input, const MouseEvent& event) {
  // The receiver and `expected` both depend on the noted press, so they are read before
  // ForgetPress clears it.
  const QPointer<QWidget> widget = MouseReceiver(input, event.screenPoint);
  const bool expected = press.delivered || IsCaptured(input);
  // With the left button held, a right click in between does not end the drag.
  if (event.button == press.button) ForgetPress();
  Gate::Current()->HandOn(input);  // whatever the filters say, or a widget would stay pressed

  const InputTarget target = TargetOf(widget);
  if (!IsRefused(SeenFrom(target, event), target) && expected) Deliver(widget, event);
}

void RouteMove(const HeldInput& input, const MouseEvent& event) {
  const QPointer<QWidget> widget = MouseReceiver(input, event.screenPoint);
  const InputTarget under = TargetOf(widget);
  SetHovered(under.part == Part::kContent ? under.window : nullptr);

  // Asked a second time, since OnMouseLeave may have destroyed the widget or its window.
  const InputTarget target = TargetOf(widget);
  if (IsRefused(SeenFrom(target, event), target)) return;
  if (!IsCaptured(input)) Gate::Current()->HandOn(input);
  Deliver(widget, event);
}

// A release never arrives when an alert opens while the button is down. The next event shows it.
void MakeUpForLostRelease(const MouseEvent& event) {
  // Two signs show that the release went by: a move that carries no button, and another press of
  // the button still noted as down. A press of a different button proves nothing.
  const bool lost = event.action == Action::kMove
                        ? event.button == MouseButton::kNone
                        : event.action == Action::kDown && event.button == press.button;
  if (press.button == MouseButton::kNone || !lost) return;

  const QPointF nowhere(-1e6, -1e6);  // so that it clicks nothing
  // Goes to the QWindow that got the press, wherever the mouse is now. The press is forgotten
  // afterwards, for the release is built from it.
  Gate::Current()->HandOn(
      {.receiver = press.qtWindow,
       .original = std::make_shared<QMouseEvent>(QEvent::MouseButtonRelease, nowhere, nowhere, nowhere,
                                                 ToQtButton(press.button), Qt::NoButton, Qt::NoModifier)});
  ForgetPress();
}

void RouteMouse(const HeldInput& input, const MouseEvent& event) {
  // Has to come first, or RoutePress would keep the old press and send the new one to the old
  // widget.
  MakeUpForLostRelease(event);
  switch (event.action) {
    case Action::kDown: return RoutePress(input, event);
    case Action::kUp: return RouteRelease(input, event);
    case Action::kMove: return RouteMove(input, event);
  }
}

// What does nothing with the wheel itself, as a closed drop-down list.
bool LeavesWheelToPage(const QWidget& control) {
  return qobject_cast<const QComboBox*>(&control) || qobject_cast<const QAbstractButton*>(&control) ||
         qobject_cast<const QLineEdit*>(&control);
}

void RouteWheel(const HeldInput& input, const WheelEvent& event) {
  const QWidget* widget = MouseReceiver(input, event.screenPoint);
  const InputTarget target = TargetOf(widget);
  const WheelEvent local = SeenFrom(target, event);
  if (IsRefused(local, target)) return;
  if (target.part == Part::kControl) Gate::Current()->HandOn(input);
  // Content goes on from here, and so do controls that have no use for the wheel, so the page
  // around them scrolls. Other parts end here.
  if (target.part != Part::kContent && (target.part != Part::kControl || !LeavesWheelToPage(*widget))) return;
  const TWeakRef<Window> window = target.window;
  if (window->OnWheel(local) == Verdict::kPass && window) window->Peer().ScrollByWheel(event.turn);
}

bool IsMove(const HeldInput& input) {
  const auto* mouse = input.As<MouseEvent>();
  return mouse && mouse->action == Action::kMove;
}

// Outside a drag that polls, only the newest of several moves is worth telling.
HeldInput TakeNext(std::deque<HeldInput>& waiting) {
  while (waiting.size() > 1 && IsMove(waiting[0]) && IsMove(waiting[1])) waiting.pop_front();
  // The caller has checked that the queue is not empty. Of move, move, press, the loop drops the
  // first move; of move, press, move, it drops none, so a click keeps its place.
  HeldInput input = std::move(waiting.front());
  waiting.pop_front();
  return input;
}

bool IsOpen(const HeldInput& input) {
  return input.topLevel && input.topLevel->isVisible() && !DesktopPeer::IsBlocked(*input.topLevel);
}

// With no top level both become null. IsOpen then fails, and Route drops the key.
void AimAt(QWidget* topLevel, HeldInput& key) {
  key.topLevel = topLevel;
  key.receiver = topLevel ? topLevel->windowHandle() : nullptr;
}

// Without ForgetPress, a repeated press would look like a second one, and MakeUpForLostRelease
// would send Qt a release. At the front of the queue, the input stays ahead of what came in since.
void HoldAgain(HeldInput input) {
  if (input.As<MouseEvent>()) ForgetPress();
  if (const TWeakRef<Window> window = std::exchange(keyOwner, nullptr))
    AimAt(WidgetOf(*window)->window(), input);
  Gate::Current()->Waiting().push_front(std::move(input));
}

void Route(const HeldInput& input) {
  if (input.pointerLeft) {
    // During a capture or a drag the moves still go to its owner, so leaving the desktop window
    // does not end the hover.
    if (!capture && press.button == MouseButton::kNone) SetHovered(nullptr);
    return;
  }
  const bool isOpen = IsOpen(input);
  const auto* mouse = input.As<MouseEvent>();
  if (input.event && isOpen && !IsMenuOpen()) {
    if (mouse) return RouteMouse(input, *mouse);
    if (const auto* wheel = input.As<WheelEvent>()) return RouteWheel(input, *wheel);
    // The result is not checked, so a new kind of input event needs its own line before this one.
    return RouteKey(input, *input.As<KeyEvent>());
  }

  // Here the window is closed or blocked, a menu is open, or there is no event for the program.
  // Releases reach Qt even for a closed window, lest it believe the button still down; presses,
  // moves, wheel turns and keys for such a window are dropped.
  const bool isRelease = mouse && mouse->action == Action::kUp;
  if (isRelease && mouse->button == press.button) ForgetPress();
  if (isOpen || isRelease || !input.event) Gate::Current()->HandOn(input);
}

}  // namespace

// The input leaves the queue before it is routed, so a loop that runs inside a handler goes on
// with the next one. True means only that there was an input, even if it was dropped.
bool RouteNextInput() {
  Gate* gate = Gate::Current();
  if (!gate || gate->Waiting().empty()) return false;
  HeldInput input = TakeNext(gate->Waiting());
  // Whoever types ahead means the window that comes next.
  if (input.As<KeyEvent>() && !IsOpen(input)) AimAt(DesktopPeer::Front(), input);
  Route(input);
  if (std::exchange(repeatsInput, false)) HoldAgain(std::move(input));
  return true;
}

MouseButton PressedButton() {
  return press.button;
}

void ForgetPress() {
  press = {};
}

void SetMouseCapture(Window* window) {
  capture = window;
}

Window* MouseCapture() {
  return capture.Get();
}

// Follows the order of MouseReceiver, but here a capture counts whichever desktop window the mouse
// is over.
Window* WindowWithMouse() {
  if (capture) return capture.Get();
  const InputTarget target =
      press.button != MouseButton::kNone ? TargetOf(press.widget) : TargetAt(Gate::Current()->Pointer());
  return target.part == Part::kContent ? target.window : nullptr;
}

}  // namespace platform::qt

// Takes effect when the current input has been routed, so it belongs inside a handler.
void platform::RepeatInput() {
  qt::repeatsInput = true;
}

// If the window is destroyed before the key is held again, the key keeps its former aim.
void platform::RepeatKeyIn(Window& window) {
  qt::repeatsInput = true;
  qt::keyOwner = &window;
}
