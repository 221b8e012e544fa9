// The loop of TApplicationBase: its turns, the queue and idle time.

#include <algorithm>
#include <chrono>
#include <optional>
#include <utility>

#include "foundation/failure_report.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/progress.h"
#include "framework/application/application_base.h"
#include "framework/windows/input_routing.h"
#include "platform/cursor.h"

namespace {

constexpr std::chrono::milliseconds kIdlePeriod{50};

void EndBusyTime() {
  EndTimedOperation();
  platform::HideBusyCursor();
}

}  // namespace

// Answers true once `done` holds and false when the platform is quitting; if both are so, `done`
// wins. The turn is finished before the question, so commands already queued can still fulfil it.
bool TApplicationBase::RunLoopUntil(const std::function<bool()>& done) {
  const ScopedValue depth(turnDepth_, turnDepth_ + 1);
  const TShowProgressSection progress;
  while (true) {
    FinishTurn();
    if (done()) return true;
    if (platform::IsQuitting()) return false;
    ReportFailures(platform::DispatchNextEvent);
  }
}

// ReportFailures answers false after a failure, which sends the loop round again for the commands
// left. If A fails with B behind it, A's alert comes first and B runs in the second pass.
void TApplicationBase::FinishTurn() {
  // An alert interrupts a command in its middle; the commands behind that one must wait for its end.
  while (!modal_.IsInside(ModalKind::kAlert) && !ReportFailures([this] { PerformQueuedCommands(); })) {
  }
  // At depth 1 no handler is still running that might use the objects.
  if (turnDepth_ == 1 && !modal_.InModalState()) FreePendingObjects();
  UpdateMenusIfStale();
  EndBusyTime();
}

void TApplicationBase::PerformQueuedCommands() {
  // A dialog opened by a command thus runs its loop at depth 3: the outer loop, this call and its
  // own loop. That keeps FinishTurn from freeing anything there.
  const ScopedValue depth(turnDepth_, turnDepth_ + 1);
  bool performed = false;
  // The queue is asked again after each event, so commands posted by a command can run in this
  // same call.
  while (auto event = queue_.NextReadyEvent()) {
    performed = true;
    // Marked before the dispatch, so that a command that fails halfway still gets the menus set up
    // anew.
    MarkMenusStale();
    std::optional<TShowProgressSection> progress;
    if (event->showsProgress) progress.emplace();
    DispatchEvent(std::move(event));
  }
  if (performed) AdjustCursorNow();
}

void TApplicationBase::FlushPostedCommands() {
  const ModalState::Scope busy(ModalKind::kBusy);
  PerformQueuedCommands();
}

// Takes ownership; the object lives until the outermost loop finishes a turn outside modal work,
// or until the application is destroyed.
void TApplicationBase::FreeLater(std::unique_ptr<TRootObject> object) {
  toBeFreed_.push_back(std::move(object));
}

void TApplicationBase::FreePendingObjects() {
  // A destructor may hand in more.
  while (!toBeFreed_.empty()) {
    // The list is emptied before the objects go, so a destructor that calls FreeLater does not
    // change the list being walked.
    for (auto& object : std::exchange(toBeFreed_, {})) object.reset();
  }
}

platform::Verdict TApplicationBase::LookAtInput(const platform::InputEvent& event,
                                                const platform::InputTarget& target) {
  if (target.window && StartsSomething(event)) ResetIdlePhase();
  return OfferToEventFilters(event);
}

void TApplicationBase::StartIdleTimer() {
  idleStarted_ = true;
  idleTimer_.Start(kIdlePeriod);
}

void TApplicationBase::RequestIdleTurn() {
  // A zero wait brings the next turn as soon as possible; RunIdleTurn then sets the usual period
  // again. Before StartIdleTimer the request is dropped.
  if (idleStarted_) idleTimer_.Start(std::chrono::milliseconds::zero());
}

void TApplicationBase::InstallIdleHandler(TEventTarget& handler) {
  // Keeps a handler from being listed twice; installing it again moves it to the front.
  RemoveIdleHandler(handler);
  idleHandlers_.insert(idleHandlers_.begin(), &handler);
}

void TApplicationBase::RemoveIdleHandler(const TEventTarget& handler) {
  std::erase_if(idleHandlers_, [&](const auto& entry) { return !entry || entry == &handler; });
}

void TApplicationBase::ResetIdlePhase() {
  idlePhase_ = IdlePhase::kBegin;
  idleHasFailed_ = false;
}

bool TApplicationBase::MayIdle() const {
  return !idleSuspended_ && !idleHasFailed_ && !FailureReportPending() &&
         !modal_.IsInside(ModalKind::kAlert) && !platform::IsButtonDown(platform::MouseButton::kLeft);
}

void TApplicationBase::RunIdleTurn() {
  // Restarted before the check, so that a turn refused now is followed by another try.
  if (idleStarted_) idleTimer_.Start(kIdlePeriod);
  if (!MayIdle()) return;

  const ScopedValue depth(turnDepth_, turnDepth_ + 1);
  // Keeps an idle handler that runs a loop of its own from starting idle turns inside this one.
  const auto noInnerTurn = SuspendIdleTimer();
  const TNoProgressSection noProgress;
  // Work that fails in every turn would bury the user in alerts: it rests until the user has acted.
  idleHasFailed_ = !ReportFailures([this] { IdleAllTargets(); });
}

void TApplicationBase::IdleAllTargets() {
  // Changed before the targets run, so a reset during their work still gives the next turn kBegin.
  const IdlePhase phase = std::exchange(idlePhase_, IdlePhase::kContinue);
  // Gathered first: an idle turn may close windows and change the target.
  auto targets = idleHandlers_;
  for (TEventTarget* target = target_; target; target = target->NextHandler()) targets.emplace_back(target);
  for (const auto& target : targets) {
    // The work of an earlier target may have destroyed this one, so its entry is tested just
    // before the call.
    if (target) target->Idle(phase);
  }
}
