#pragma once

#include <cstdint>
#include <optional>

#include "codes/foundation/progress.h"
#include "core/geometry.h"
#include "core/scope_guard.h"

// Keeps long work cancellable. All of it belongs to the main thread.

enum class Cancelling { kAllowed, kRefused };

// Cheap enough for every row or tile. Shows the busy cursor, and fails silently when the user has pressed
// Escape, or with kErrInterrupted on any input inside a TInterruptibleSection.
void CheckForAbort(Cancelling cancelling = Cancelling::kAllowed);

// An operation starts with its first CheckForAbort. Call this on going idle and before any dialog.
void EndTimedOperation();
bool IsOperationRunning();

// While one lives, CheckForAbort does not cancel.
class [[nodiscard]] TNoAbortSection : ScopedValue<bool> {
public:
  TNoAbortSection();
};

// While one lives, CheckForAbort neither cancels nor looks at input nor gives idle turns.
class [[nodiscard]] TNoInterruptSection : ScopedValue<bool> {
public:
  TNoInterruptSection();
};

// While one lives, CheckForAbort gives no idle turns.
class [[nodiscard]] TNoIdleSection : ScopedValue<bool> {
public:
  TNoIdleSection();
};

// For previews: a click, a key or a move of the held mouse stops the work, and no busy cursor shows.
// These do not nest: the end of an inner one ends the mode.
class [[nodiscard]] TInterruptibleSection {
public:
  TInterruptibleSection();
  TInterruptibleSection(const TInterruptibleSection&) = delete;
  TInterruptibleSection& operator=(const TInterruptibleSection&) = delete;
  ~TInterruptibleSection();
};

// From here on only Escape stops the work.
void LeaveInterruptibleMode();

// While one lives, CheckDragStillInside fails silently once the mouse button is up or the mouse has left
// these bounds on the screen. Outside a drag it does nothing.
class [[nodiscard]] TDragBoundsSection : ScopedValue<LongRect> {
public:
  explicit TDragBoundsSection(const LongRect& screenBounds);
};

void CheckDragStillInside();

// For a redraw that can stop part of the way: tells, without failing, that the user has done something.
class TInterruptCheck {
public:
  TInterruptCheck();

  // Once true, it stays true.
  bool Poll();

private:
  int64_t nextCheck_;
  std::optional<LongPoint> heldMouse_;
  bool interrupted_ = false;
};
