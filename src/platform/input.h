#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <variant>

#include "core/geometry.h"
#include "platform/clock.h"

namespace platform {

struct Modifiers {
  bool shift = false;
  bool control = false;
  bool alt = false;

  friend constexpr bool operator==(Modifiers, Modifiers) = default;
};

enum class MouseButton { kNone, kLeft, kRight, kMiddle };

inline constexpr uint8_t kFullPressure = 255;

enum class PenTip { kPoint, kEraser };

// A mouse counts as the point of a pen at full pressure.
struct Pen {
  uint8_t pressure = kFullPressure;  // 0 while it hovers, and at its release
  PenTip tip = PenTip::kPoint;

  friend constexpr bool operator==(Pen, Pen) = default;
};

bool IsTabletPresent();

struct MouseEvent {
  enum class Action { kDown, kUp, kMove };

  Action action = Action::kMove;
  MouseButton button = MouseButton::kNone;  // of a move: the one that is held
  int clicks = 0;                           // of a press: 1, or 2 for the second of a double click
  LongPoint point;                          // in the content of the window that is told, if any
  LongPoint screenPoint;
  Modifiers modifiers;
  Ticks when = 0;
  Pen pen;
};

struct WheelEvent {
  static constexpr int kNotch = 120;

  LongPoint turn;  // kNotch for each notch, less from a touch pad; positive is up or left
  LongPoint point;
  LongPoint screenPoint;
  Modifiers modifiers;
  Ticks when = 0;
};

// A key that types a character has that character's value, letters in upper case: see KeyFor.
enum class Key : char32_t {
  kNone = 0,
  kSpace = ' ',
  kBackspace = 0x110000,  // beyond all characters
  kDelete,
  kInsert,
  kTab,
  kReturn,
  kEnter,  // on the keypad
  kEscape,
  kPageUp,
  kPageDown,
  kHome,
  kEnd,
  kLeft,
  kRight,
  kUp,
  kDown,
  kShift,
  kControl,
  kAlt,
  kCapsLock,
  kF1,
  kF2,
  kF3,
  kF4,
  kF5,
  kF6,
  kF7,
  kF8,
  kF9,
  kF10,
  kF11,
  kF12,
};

constexpr Key KeyFor(char32_t character) {
  return static_cast<Key>(character >= 'a' && character <= 'z' ? character - 'a' + 'A' : character);
}

constexpr bool IsCharacterKey(Key key) {
  return key != Key::kNone && key < Key::kBackspace;
}

struct KeyEvent {
  enum class Action { kDown, kRepeat, kUp };

  Action action = Action::kDown;
  Key key = Key::kNone;
  std::string text;  // what it types; empty for control characters
  Modifiers modifiers;
  bool isForField = false;  // a text field has the focus and would type or edit with this key
  LongPoint screenPoint;    // where the pointer was
  Ticks when = 0;
};

using InputEvent = std::variant<MouseEvent, WheelEvent, KeyEvent>;

// Everything below polls, for drags and long work that keep the loop from running: it fetches what the
// user did into the queue and shows what was drawn so far. It calls no handler and never waits, unless it
// says so. Input that nobody takes stays queued, in order, until the loop runs again. Main thread only.

void PollInput();

// The state now, also when the events behind it still wait.
bool IsButtonDown(MouseButton button);
bool IsKeyDown(Key key);
Modifiers CurrentModifiers();
// As of the last key that the program got.
bool IsCapsLockOn();
// On the screen; the last known place while the pointer is outside our windows.
LongPoint PointerPosition();
Pen CurrentPen();

// Whether the press that was dispatched last has not been released yet.
bool IsButtonStillDown();

// The next step of the drag that began with the press dispatched last: a move, taken from the queue, or the
// release, which stays there and reaches OnMouseUp later. When nothing comes within a tick, the answer is a
// move to the same point. A drag that lost its button (to an alert, another program or Quit) gets a release.
// `point` is not set: use Window::FromScreen.
MouseEvent NextDragEvent();

// For a tracker that goes on while the button is up, as a polygon does from click to click: takes the oldest
// input of any kind, and waits a tick for it. Once it has been called, presses and releases come only from
// here, not from NextDragEvent. When quitting, the answer is a press of Escape. `point` is not set.
std::optional<InputEvent> NextTrackerEvent();

enum class InputKind { kMouseDown, kMouseUp, kMouseMove, kWheel, kKeyDown, kKeyUp };

// The oldest waiting event of one of these kinds. Shift, Control and Alt alone do not count as keys here.
std::optional<InputEvent> PeekInput(std::initializer_list<InputKind> kinds);
std::optional<InputEvent> TakeInput(std::initializer_list<InputKind> kinds);
// Takes every waiting press of this key, and answers whether there was one: Escape during long work.
bool TakeKeyPress(Key key);

}  // namespace platform
