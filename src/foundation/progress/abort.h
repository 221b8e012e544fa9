#pragma once

#include "core/scope_guard.h"

// Keeps long work cancellable. All of it belongs to the main thread.

enum class Cancelling { kAllowed, kRefused };

// Cheap enough for every row or tile. Shows the busy cursor, and fails silently when the user has pressed
// Escape.
void CheckForAbort(Cancelling cancelling = Cancelling::kAllowed);

// An operation starts with its first CheckForAbort. Call this on going idle and before any dialog.
void EndTimedOperation();
bool IsOperationRunning();

// While one lives, CheckForAbort does not cancel.
class [[nodiscard]] TNoAbortSection : ScopedValue<bool> {
public:
  TNoAbortSection();
};
