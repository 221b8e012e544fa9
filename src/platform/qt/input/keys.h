#pragma once

#include <QString>

#include "platform/input.h"

namespace platform::qt {

// kNone for keys that the program has no word for.
Key KeyFromQt(int qtKey);
int ToQtKey(Key key);
// Captions mark Latin letters. On a keyboard for another script they are where a Latin one has them.
int LatinQtKey(int qtKey, uint32_t scanCode);
// It types nothing, but puts its accent on the letter that follows.
bool IsDeadKey(int qtKey);
// The letter alone, if there is none with that accent.
QString WithAccent(const QString& letter, int deadQtKey);

Modifiers ModifiersFromQt(Qt::KeyboardModifiers modifiers);
Qt::KeyboardModifiers ToQtModifiers(Modifiers modifiers);

MouseButton ButtonFromQt(Qt::MouseButtons buttons);
Qt::MouseButton ToQtButton(MouseButton button);

constexpr bool IsModifierKey(Key key) {
  return key == Key::kShift || key == Key::kControl || key == Key::kAlt;
}

}  // namespace platform::qt
