/*
 * Lets code that keeps the event loop from running ask for the state of mouse, keys and pen, and
 * take input out of turn. The state queries poll Qt first and then read the current Gate; without
 * one they answer false or an empty value. The other functions search the Gate's queue of held
 * input, and what they take is gone for later callers. NextDragEvent and NextTrackerEvent look in
 * the queue before they poll, and rest for at most a tick if nothing turns up.
 */
#include <algorithm>

#include <QInputDevice>

#include "platform/event_loop.h"
#include "platform/input.h"
#include "platform/qt/input/gate.h"
#include "platform/qt/input/input_router.h"
#include "platform/qt/input/keys.h"
#include "platform/qt/input/loop.h"

namespace platform {
namespace {

using qt::Gate;
using qt::HeldInput;
using InputQueue = std::deque<HeldInput>;

// Without a Host nobody is there to press anything.
InputQueue& Waiting() {
  static InputQueue nothing;
  return Gate::Current() ? Gate::Current()->Waiting() : nothing;
}

// The poll comes first, so that the answer includes what has just happened. The result is null
// without a Host, so callers test it.
const Gate* PolledGate(qt::Pause pause = qt::Pause::kWork) {
  qt::Poll(pause);
  return Gate::Current();
}

// Modifier keys have no kind, so searches by kind pass over them and leave them in the queue. A
// key action other than kUp counts as a press.
std::optional<InputKind> KindOf(const HeldInput& input) {
  if (input.As<WheelEvent>()) return InputKind::kWheel;
  if (const auto* key = input.As<KeyEvent>()) {
    if (qt::IsModifierKey(key->key)) return std::nullopt;
    return key->action == KeyEvent::Action::kUp ? InputKind::kKeyUp : InputKind::kKeyDown;
  }
  const auto* mouse = input.As<MouseEvent>();
  if (!mouse) return std::nullopt;
  if (mouse->action == MouseEvent::Action::kMove) return InputKind::kMouseMove;
  return mouse->action == MouseEvent::Action::kDown ? InputKind::kMouseDown : InputKind::kMouseUp;
}

// An input without a kind equals none of the wanted ones. The iterator holds only until the queue
// changes, so callers poll before they search, not after.
InputQueue::iterator FindInput(std::initializer_list<InputKind> kinds) {
  return std::ranges::find_if(
      Waiting(), [&](const HeldInput& input) { return std::ranges::count(kinds, KindOf(input)) != 0; });
}

bool EndsDrag(const HeldInput& input) {
  return KindOf(input) == InputKind::kMouseUp && input.As<MouseEvent>()->button == qt::PressedButton();
}

// No release comes when an alert opens during the drag, but Qt still knows the buttons.
bool HasDragItsButton() {
  return qt::PressedButton() != MouseButton::kNone && !IsQuitting() &&
         Gate::Current()->HeldButtons().testFlag(qt::ToQtButton(qt::PressedButton()));
}

// Gives the oldest move, or the release of the pressed button, whichever waits first. A move is
// removed, but the release stays in the queue, so that asking again finds it again and Qt still
// gets it.
std::optional<MouseEvent> WaitingDragEvent() {
  if (qt::PressedButton() == MouseButton::kNone) return std::nullopt;
  const auto next = std::ranges::find_if(Waiting(), [](const HeldInput& input) {
    return KindOf(input) == InputKind::kMouseMove || EndsDrag(input);
  });
  if (next == Waiting().end()) return std::nullopt;
  const MouseEvent event = *next->As<MouseEvent>();
  if (event.action == MouseEvent::Action::kMove) Waiting().erase(next);
  return event;
}

// Accepts the end of the queue and then answers nothing. The event is copied first, because both
// branches below destroy the one in the queue.
std::optional<InputEvent> Take(InputQueue::iterator found) {
  if (found == Waiting().end()) return std::nullopt;
  const InputEvent event = *found->event;
  if (KindOf(*found) == InputKind::kMouseUp) {
    // This must come before the reset, since EndsDrag reads the event.
    if (EndsDrag(*found)) qt::ForgetPress();
    found->event.reset();  // Qt must still see it
  } else {
    Waiting().erase(found);
  }
  return event;
}

std::optional<InputEvent> TakeAnyInput() {
  return Take(
      std::ranges::find_if(Waiting(), [](const HeldInput& input) { return KindOf(input).has_value(); }));
}

}  // namespace

bool IsTabletPresent() {
  const auto isPen = [](const QInputDevice* device) {
    return device->type() == QInputDevice::DeviceType::Stylus;
  };
  // Wayland tells of a pen only when it first comes near.
  return Gate::Current() &&
         (Gate::Current()->HasSeenPen() || std::ranges::any_of(QInputDevice::devices(), isPen));
}

void PollInput() {
  qt::Poll();
}

bool IsButtonDown(MouseButton button) {
  return PolledGate(qt::Pause::kDrag) && Gate::Current()->HeldButtons().testAnyFlag(qt::ToQtButton(button));
}

bool IsKeyDown(Key key) {
  const Gate* gate = PolledGate();
  return gate && gate->IsKeyDown(key);
}

Modifiers CurrentModifiers() {
  const Gate* gate = PolledGate();
  return gate ? gate->HeldModifiers() : Modifiers{};
}

bool IsCapsLockOn() {
  const Gate* gate = PolledGate();
  return gate && gate->IsCapsLockOn();
}

LongPoint PointerPosition() {
  const Gate* gate = PolledGate();
  return gate ? gate->Pointer() : LongPoint{};
}

Pen CurrentPen() {
  const Gate* gate = PolledGate();
  return gate ? gate->PenState() : Pen{};
}

// A release that still waits in the queue ends the drag here, even before anybody has taken it.
bool IsButtonStillDown() {
  return PolledGate(qt::Pause::kDrag) && HasDragItsButton() && std::ranges::none_of(Waiting(), EndsDrag);
}

MouseEvent NextDragEvent() {
  // Moves that have piled up are handed out before anything is shown again, so a drag never falls behind.
  if (const auto event = WaitingDragEvent()) return *event;
  // If the pause hook did something, there is no rest below: a scripted drag goes on at once.
  const bool scripted = qt::Poll(qt::Pause::kDrag);
  if (const auto event = WaitingDragEvent()) return *event;
  if (HasDragItsButton() && !scripted) qt::WaitForEvents(kTickLength);
  if (const auto event = WaitingDragEvent()) return *event;

  const Gate* gate = Gate::Current();
  // Nothing came, so an event is made up from the present state. While the button is held it is a
  // move to where the pointer is; otherwise it is a release, so that a caller's drag loop ends
  // even if no real one arrives.
  return {.action = HasDragItsButton() ? MouseEvent::Action::kMove : MouseEvent::Action::kUp,
          .button = qt::PressedButton(),
          .screenPoint = gate ? gate->Pointer() : LongPoint{},
          .modifiers = gate ? gate->HeldModifiers() : Modifiers{},
          .when = TickCount(),
          .pen = gate ? gate->PenState() : Pen{}};
}

// Answers nothing if a tick passes without input, which gives the caller a chance to do its own
// work. While the program quits, every call answers Escape.
std::optional<InputEvent> NextTrackerEvent() {
  if (IsQuitting()) return KeyEvent{.key = Key::kEscape, .when = TickCount()};
  if (auto event = TakeAnyInput()) return event;
  const bool scripted = qt::Poll(qt::Pause::kTracker);
  if (auto event = TakeAnyInput()) return event;
  if (!scripted) qt::WaitForEvents(kTickLength);
  return TakeAnyInput();
}

std::optional<InputEvent> PeekInput(std::initializer_list<InputKind> kinds) {
  qt::Poll();
  const auto found = FindInput(kinds);
  return found == Waiting().end() ? std::nullopt : found->event;
}

std::optional<InputEvent> TakeInput(std::initializer_list<InputKind> kinds) {
  qt::Poll();
  return Take(FindInput(kinds));
}

// Removes all waiting presses of the key at once: after three of them the first call answers true,
// and the next one false unless the key was pressed again. Releases stay.
bool TakeKeyPress(Key key) {
  qt::Poll();
  return std::erase_if(Waiting(), [&](const HeldInput& input) {
           return KindOf(input) == InputKind::kKeyDown && input.As<KeyEvent>()->key == key;
         }) != 0;
}

}  // namespace platform
