#pragma once

#include <Qt>

#include "platform/input.h"

namespace platform::qt {

// kNone for keys that the program has no word for.
Key KeyFromQt(int qtKey);
int ToQtKey(Key key);

Modifiers ModifiersFromQt(Qt::KeyboardModifiers modifiers);
Qt::KeyboardModifiers ToQtModifiers(Modifiers modifiers);

MouseButton ButtonFromQt(Qt::MouseButtons buttons);
Qt::MouseButton ToQtButton(MouseButton button);

constexpr bool IsModifierKey(Key key) {
  return key == Key::kShift || key == Key::kControl || key == Key::kAlt;
}

}  // namespace platform::qt
