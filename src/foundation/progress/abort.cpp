#include "foundation/progress/abort.h"

#include <utility>

#include "codes/foundation.h"
#include "codes/foundation/progress.h"
#include "core/failure.h"
#include "foundation/progress/background_work.h"
#include "foundation/services.h"

namespace {

// In ticks.
constexpr int64_t kCancelCheckInterval = 6;
constexpr int64_t kInputCheckInterval = 10;
constexpr int64_t kRedrawCheckInterval = 30;
constexpr int64_t kLongOperation = 480;

struct Operation {
  int64_t nextCancelCheck;
  int64_t nextInputCheck;
  std::optional<int64_t> timedSince = {};
};

struct InterruptibleMode {
  std::optional<LongPoint> heldMouse;  // where it was, if its button was down at the start
  bool interruptionPending = false;
};

thread_local struct {
  const std::stop_token* backgroundStop = nullptr;
  std::optional<Operation> operation;
  std::optional<InterruptibleMode> interruptible;
  LongRect dragBounds;
  bool noAbort = false;
  bool noInterrupt = false;
  bool noIdle = false;
} state;

std::optional<LongPoint> HeldMouse() {
  const Services& services = GetServices();
  return services.isMouseButtonDown() ? std::optional(services.mouseOnScreen()) : std::nullopt;
}

bool HasUserActed(InterruptingInput input, std::optional<LongPoint> heldMouse) {
  const Services& services = GetServices();
  return services.isInputWaiting(input) || (heldMouse && services.mouseOnScreen() != *heldMouse);
}

// Work that was stopped never beeps.
[[noreturn]] void StopOperation(FailureCode code) {
  if (state.operation) state.operation->timedSince.reset();
  RaiseFailure(code);
}

void RaisePendingInterruption() {
  if (state.interruptible && std::exchange(state.interruptible->interruptionPending, false)) {
    StopOperation(kErrInterrupted);
  }
}

void RunIdleDuringOperation(bool canCancel) {
  if (state.noIdle) return;
  const TNoInterruptSection idleWorkIsNotInterrupted;
  const std::optional<Failure> failure = Protect(GetServices().idleDuringOperation);
  if (failure && canCancel) throw *failure;
}

void AttendToUser(bool canCancel) {
  if (!state.interruptible) return GetServices().showBusyCursor();
  if (state.noInterrupt) return;
  if (HasUserActed(InterruptingInput::kPresses, state.interruptible->heldMouse)) {
    state.interruptible->interruptionPending = true;
    if (canCancel) RaisePendingInterruption();
  }
  RunIdleDuringOperation(canCancel);
}

bool IsDue(int64_t& next, int64_t now, int64_t interval) {
  if (now < next) return false;
  next = now + interval;
  return true;
}

}  // namespace

void CheckForAbort(Cancelling cancelling) {
  if (state.backgroundStop) {
    if (state.backgroundStop->stop_requested()) RaiseFailure(kErrSilent);
    return;
  }
  const Services& services = GetServices();
  const int64_t now = services.ticks();
  if (!state.operation) state.operation = Operation{.nextCancelCheck = now, .nextInputCheck = now};

  const bool canCancel = cancelling == Cancelling::kAllowed && !state.noAbort && !state.noInterrupt;
  if (canCancel) RaisePendingInterruption();
  const bool cancelDue = canCancel && IsDue(state.operation->nextCancelCheck, now, kCancelCheckInterval);
  const bool inputDue = IsDue(state.operation->nextInputCheck, now, kInputCheckInterval);
  if (!(cancelDue || inputDue) || !services.isInFront()) return;

  if (inputDue && !state.operation->timedSince) state.operation->timedSince = now;
  if (cancelDue && services.isCancelRequested()) StopOperation(kErrSilent);
  if (inputDue) AttendToUser(canCancel);
}

void EndTimedOperation() {
  const std::optional<Operation> operation = std::exchange(state.operation, std::nullopt);
  if (!operation || !operation->timedSince || state.interruptible) return;
  if (GetServices().ticks() - *operation->timedSince >= kLongOperation)
    GetServices().signalLongOperationEnd();
}

bool IsOperationRunning() {
  return state.operation.has_value();
}

TBackgroundSection::TBackgroundSection(const std::stop_token& stop)
    : ScopedValue(state.backgroundStop, &stop) {}

bool IsBackgroundWork() {
  return state.backgroundStop != nullptr;
}

TNoAbortSection::TNoAbortSection() : ScopedValue(state.noAbort, true) {}

TNoInterruptSection::TNoInterruptSection() : ScopedValue(state.noInterrupt, true) {}

TNoIdleSection::TNoIdleSection() : ScopedValue(state.noIdle, true) {}

TInterruptibleSection::TInterruptibleSection() {
  state.interruptible = InterruptibleMode{.heldMouse = HeldMouse()};
}

TInterruptibleSection::~TInterruptibleSection() {
  state.interruptible.reset();
  state.operation.reset();
}

void LeaveInterruptibleMode() {
  if (std::exchange(state.interruptible, std::nullopt) && state.operation) CheckForAbort();
}

TDragBoundsSection::TDragBoundsSection(const LongRect& screenBounds)
    : ScopedValue(state.dragBounds, screenBounds) {}

void CheckDragStillInside() {
  if (state.dragBounds.IsEmpty()) return;
  const std::optional<LongPoint> mouse = HeldMouse();
  if (!mouse || !state.dragBounds.ContainsPoint(*mouse)) RaiseFailure(kErrSilent);
}

TInterruptCheck::TInterruptCheck()
    : nextCheck_(GetServices().ticks() + kRedrawCheckInterval), heldMouse_(HeldMouse()) {}

bool TInterruptCheck::Poll() {
  if (state.noInterrupt) return false;
  if (!interrupted_ && IsDue(nextCheck_, GetServices().ticks(), kRedrawCheckInterval)) {
    interrupted_ =
        GetServices().isInFront() && HasUserActed(InterruptingInput::kPressesAndMouseUp, heldMouse_);
  }
  return interrupted_;
}
