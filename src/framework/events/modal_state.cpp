/*
 * Keeps the event loop's stack of modal levels. A Scope pushes a level and its destructor pops the
 * last one, so scopes must end in the opposite order.
 */
#include "framework/events/modal_state.h"

#include <algorithm>

#include "framework/events/event_loop.h"
#include "framework/menus/menu_commands.h"

ModalState::Scope::Scope(ModalKind kind, TEventTarget* window) {
  EventLoop().Modal().levels_.push_back({kind, window});
  InvalidateMenuState();
}

ModalState::Scope::~Scope() {
  EventLoop().Modal().levels_.pop_back();
  InvalidateMenuState();
}

bool ModalState::IsInside(ModalKind kind) const {
  return std::ranges::find(levels_, kind, &Level::kind) != levels_.end();
}

TEventTarget* ModalState::FrontWindow() const {
  // Levels without a window, or whose window has gone, are passed over.
  for (auto level = levels_.rbegin(); level != levels_.rend(); ++level) {
    if (level->window) return level->window.Get();
  }
  return nullptr;
}
