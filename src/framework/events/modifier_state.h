#pragma once

#include "platform/input.h"

// The keys that change what a tool or a drag does.
struct ModifierState {
  // As they are now. Both poll.
  static ModifierState ReadKeyboard();
  // A key that was held at the event counts even if it has been let go since.
  static ModifierState ReadFromEvent(platform::Modifiers held);

  bool shift = false;
  bool option = false;   // Alt
  bool command = false;  // Ctrl
  bool capsLock = false;
  bool space = false;
  bool escape = false;
  bool deleteKey = false;  // or Backspace
  platform::PenTip penTip = platform::PenTip::kPoint;

  friend bool operator==(const ModifierState&, const ModifierState&) = default;
};
