/*
 * Finds the target of a key from the focus and asks one candidate after another until somebody
 * takes it. RouteKey needs an input with a living top level and a QKeyEvent as its original. Since
 * a candidate may run a dialog or destroy windows, a window that dies on the way counts as having
 * taken the key, and the frame is fetched anew at each step.
 */
#include "platform/qt/input/key_router.h"

#include <QApplication>
#include <QKeyEvent>

#include "platform/frame.h"
#include "platform/qt/bridge.h"
#include "platform/qt/input/control_input.h"
#include "platform/qt/input/keys.h"
#include "platform/qt/windows/frame_peer.h"
#include "platform/qt/windows/window_peer.h"

namespace platform::qt {
namespace {

// Focus outside any window falls back to the active document, then to the work area. Such a focus
// widget does not lie inside the document, so the target is its content and not a control.
InputTarget FocusTarget(const QWidget& topLevel) {
  const QWidget* focus = topLevel.focusWidget();
  Window* window = WindowOf(focus ? focus : &topLevel);
  if (!window) window = ActiveDocument();
  if (!window) return {.part = InputTarget::Part::kWorkArea};
  const bool inControl = focus && focus != WidgetOf(*window) && WidgetOf(*window)->isAncestorOf(focus);
  return {.part = inControl ? InputTarget::Part::kControl : InputTarget::Part::kContent, .window = window};
}

// Qt's fields say which keys they need when they are asked whether one may be a shortcut.
bool IsKeyForField(QWidget& focus, const QKeyEvent& key) {
  // The answer is read from the accept flag, so the question must start out as ignored.
  QKeyEvent question(QEvent::ShortcutOverride, key.key(), key.modifiers(), key.text());
  question.ignore();
  // QWidget::event is protected but QObject::event is public, hence the cast. The direct call also
  // passes by the event filters, so the question is not held as input.
  static_cast<QObject&>(focus).event(&question);
  return question.isAccepted();
}

// In a dialog, the plain keys belong to its controls.
bool MayBeShortcut(const KeyEvent& event, const InputTarget& target) {
  // In a dialog Ctrl+S may be a shortcut, but F5 alone may not.
  if (event.action == KeyEvent::Action::kUp || event.isForField || IsModifierKey(event.key)) return false;
  if (!target.window) return true;
  switch (target.window->Kind()) {
    case WindowKind::kAlert: return false;
    case WindowKind::kDialog: return event.modifiers.control;
    default: return true;
  }
}

Verdict TryShortcut(const HeldInput& input, const KeyEvent& event) {
  // Refreshed before the search, so that `enabled` is judged by the present state. This may end
  // the frame, so it is fetched only afterwards.
  if (Frame::Current()) Frame::Current()->Peer().RefreshMenus();
  Frame* frame = Frame::Current();
  if (!frame) return Verdict::kPass;
  const auto hit = frame->Peer().Menus().FindShortcut({event.key, event.modifiers});
  if (!hit) return Verdict::kPass;
  // A dialog may have its own use for the key of a greyed command.
  if (!hit->enabled) return input.topLevel == &frame->Peer() ? Verdict::kTaken : Verdict::kPass;
  frame->OnCommand(hit->command, event.modifiers);
  return Verdict::kTaken;
}

Verdict OfferToWindow(const TWeakRef<Window>& window, const KeyEvent& event) {
  // The second check of `window` guards the line below, since OnKey may have closed it.
  if (!window || window->OnKey(event) == Verdict::kTaken || !window) return Verdict::kTaken;
  return ControlsTakeKey(*WidgetOf(*window), event) ? Verdict::kTaken : Verdict::kPass;
}

Verdict OfferToFrame(const HeldInput& input, const KeyEvent& event) {
  Frame* frame = Frame::Current();
  if (!frame || input.topLevel != &frame->Peer() || event.isForField) return Verdict::kPass;
  return frame->OnKey(event);
}

}  // namespace

void RouteKey(const HeldInput& input, KeyEvent event) {
  const InputTarget target = FocusTarget(*input.topLevel);
  const TWeakRef<Window> window = target.window;
  if (window && !window->IsEnabled()) return;
  const bool inControl = target.part == InputTarget::Part::kControl;
  event.isForField =
      inControl && IsKeyForField(*input.topLevel->focusWidget(), static_cast<QKeyEvent&>(*input.original));

  if (InputFilter::AskAll(event, target) == Verdict::kTaken) return;
  if (MayBeShortcut(event, target) && TryShortcut(input, event) == Verdict::kTaken) return;
  // target.window only tells that there was a window. If it has died since, OfferToWindow sees the
  // empty reference and ends the routing.
  if (target.window && OfferToWindow(window, event) == Verdict::kTaken) return;

  // In a control Qt comes first, and the frame gets only what no widget accepted. Elsewhere the
  // frame comes first.
  if (inControl) {
    if (!Gate::Current()->HandOn(input)) OfferToFrame(input, event);
  } else if (OfferToFrame(input, event) == Verdict::kPass) {
    Gate::Current()->HandOn(input);  // for the mnemonics of the menu bar, and Escape in a dialog
  }
}

}  // namespace platform::qt
