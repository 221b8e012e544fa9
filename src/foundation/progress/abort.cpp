/*
 * Lets long work be cancelled, shows a busy cursor meanwhile and signals the end if it took long.
 * The first CheckForAbort outside background work opens an operation, later calls go on with it,
 * and EndTimedOperation closes it. Background work looks only at its stop token. The state is per
 * thread.
 */
#include "foundation/progress/abort.h"

#include <cstdint>
#include <optional>
#include <utility>

#include "core/failure.h"
#include "foundation/progress/background_work.h"
#include "foundation/services.h"

namespace {

// In ticks.
constexpr int64_t kCancelCheckInterval = 6;
constexpr int64_t kCursorInterval = 10;
constexpr int64_t kLongOperation = 480;

struct Operation {
  int64_t nextCancelCheck;
  int64_t nextCursor;
  std::optional<int64_t> timedSince = {};  // work that was stopped never beeps
};

thread_local struct {
  const std::stop_token* backgroundStop = nullptr;
  std::optional<Operation> operation;
  bool noAbort = false;
} state;

// Counts on from `now`, not from the old time, so a long gap leaves no backlog: due at 100, asked
// at 130 with interval 6, next at 136.
bool IsDue(int64_t& next, int64_t now, int64_t interval) {
  if (now < next) return false;
  next = now + interval;
  return true;
}

}  // namespace

void CheckForAbort(Cancelling cancelling) {
  // Comes before `noAbort` is looked at, so a TNoAbortSection doesn't hold off a background stop.
  if (state.backgroundStop) {
    if (state.backgroundStop->stop_requested()) RaiseFailure(kErrSilent);
    return;
  }
  const Services& services = GetServices();
  const int64_t now = services.ticks();
  if (!state.operation) state.operation = Operation{.nextCancelCheck = now, .nextCursor = now};

  Operation& operation = *state.operation;
  const bool canCancel = cancelling == Cancelling::kAllowed && !state.noAbort;
  // While cancelling is barred the timer isn't advanced, so the next check that allows it can act
  // at once.
  const bool cancelDue = canCancel && IsDue(operation.nextCancelCheck, now, kCancelCheckInterval);
  const bool cursorDue = IsDue(operation.nextCursor, now, kCursorInterval);
  if (!(cancelDue || cursorDue) || !services.isInFront()) return;

  if (cancelDue && services.isCancelRequested()) {
    operation.timedSince.reset();
    RaiseFailure(kErrSilent);
  }
  if (!cursorDue) return;
  // Timing begins with the first busy cursor, not with the operation.
  if (!operation.timedSince) operation.timedSince = now;
  services.showBusyCursor();
}

void EndTimedOperation() {
  // Cleared before any return, so the next check opens a new operation.
  const std::optional<Operation> operation = std::exchange(state.operation, std::nullopt);
  if (!operation || !operation->timedSince) return;
  if (GetServices().ticks() - *operation->timedSince >= kLongOperation)
    GetServices().signalLongOperationEnd();
}

bool IsOperationRunning() {
  return state.operation.has_value();
}

// Only the address is stored, so the token must outlive the section.
TBackgroundSection::TBackgroundSection(const std::stop_token& stop)
    : ScopedValue(state.backgroundStop, &stop) {}

bool IsBackgroundWork() {
  return state.backgroundStop != nullptr;
}

TNoAbortSection::TNoAbortSection() : ScopedValue(state.noAbort, true) {}
