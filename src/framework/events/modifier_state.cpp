/*
 * Polls the keyboard and the pen for the state now, and can join to it the modifiers that came
 * with an event.
 */
#include "framework/events/modifier_state.h"

using platform::IsKeyDown;
using platform::Key;

ModifierState ModifierState::ReadKeyboard() {
  const platform::Modifiers held = platform::CurrentModifiers();
  return {.shift = held.shift,
          .option = held.alt,
          .command = held.control,
          .capsLock = platform::IsCapsLockOn(),
          .space = IsKeyDown(Key::kSpace),
          .escape = IsKeyDown(Key::kEscape),
          .deleteKey = IsKeyDown(Key::kDelete) || IsKeyDown(Key::kBackspace),
          .penTip = platform::CurrentPen().tip};
}

ModifierState ModifierState::ReadFromEvent(platform::Modifiers held) {
  ModifierState state = ReadKeyboard();
  // A Shift let go since the event still counts; space, escape and delete have only their present
  // state.
  state.shift |= held.shift;
  state.option |= held.alt;
  state.command |= held.control;
  state.capsLock = false;  // it only chooses cursors
  return state;
}
