/*
 * Takes turns between platform events, the queue, menu updates and idle work. A command goes to
 * the current target, and what it posted is then performed from the queue; after each platform
 * event the loop performs what is still queued, frees objects handed in for later and refreshes
 * stale menus. Loops, commands and idle turns can nest, and turnDepth_ counts the nesting.
 * Failures are caught around each step, so that the loop itself goes on.
 */
#include "framework/events/event_loop.h"

#include <algorithm>
#include <chrono>
#include <optional>
#include <utility>

#include "foundation/failure_report.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/progress.h"
#include "framework/features/features.h"
#include "framework/features/installed_commands.h"
#include "platform/cursor.h"
#include "platform/desktop.h"
#include "platform/frame.h"

namespace {

constexpr std::chrono::milliseconds kIdlePeriod{50};

TEventLoop* theLoop = nullptr;

void EndBusyTime() {
  EndTimedOperation();
  platform::HideBusyCursor();
}

}  // namespace

TEventLoop& EventLoop() {
  return *theLoop;
}

TEventLoop* TEventLoop::Instance() {
  return theLoop;
}

TEventLoop::TEventLoop(platform::Frame& frame, MenuBarNumber menuBar)
    : frame_(frame), idleTimer_([this] { RunIdleTurn(); }) {
  SetMenuBar(menuBar);
  theLoop = this;
}

TEventLoop::~TEventLoop() {
  frame_.SetMenuBar({});
  theLoop = nullptr;
}

ApplicationHooks& TEventLoop::Hooks() {
  return GetFeatures().Shared<ApplicationHooks>();
}

void TEventLoop::SetTarget(TEventTarget* target) {
  // Held weakly because the resign handlers below may destroy the new target; the loop itself then
  // takes its place.
  const TWeakRef<TEventTarget> next = target ? target : this;
  if (next == target_) return;
  target_->ResignTarget();
  target_ = next ? next.Get() : this;
  menus_.MarkStale();
}

// Called from a target's destructor, so no resign event is sent to it.
void TEventLoop::TargetIsGoing(const TEventTarget& target) {
  if (&target != target_) return;
  target_ = target.NextHandler() ? target.NextHandler() : this;
  menus_.MarkStale();
}

bool TEventLoop::DispatchMenuCommand(CommandNumber number, platform::Modifiers held) {
  number = CommandMeantBy(number);
  if (!MayRun(number)) return false;
  // The extra level keeps loops that run inside the command from freeing pending objects.
  const ScopedValue depth(turnDepth_, turnDepth_ + 1);
  const ScopedValue command(currentCommand_, number);
  const ScopedValue alt(altDownAtCommand_, held.alt);
  const TShowProgressSection progress;

  const bool handled = ReportFailures([&] { target_->HandleCommand(number); });
  // The queue is performed even when the command itself failed.
  const bool performed = ReportFailures([this] { PerformQueuedCommands(); });
  menus_.MarkStale();
  ResetIdlePhase();
  return handled && performed;
}

void TEventLoop::Beep() {
  platform::Beep();
}

bool TEventLoop::RunLoopUntil(const std::function<bool()>& done) {
  const ScopedValue depth(turnDepth_, turnDepth_ + 1);
  const TShowProgressSection progress;
  while (true) {
    FinishTurn();
    if (done()) return true;
    if (platform::IsQuitting()) return false;
    ReportFailures(platform::DispatchNextEvent);
  }
}

// A failed event has already left the queue, so trying again goes on with the ones behind it.
void TEventLoop::FinishTurn() {
  // An alert interrupts a command in its middle; the commands behind that one must wait for its end.
  while (!modal_.IsInside(ModalKind::kAlert) && !ReportFailures([this] { PerformQueuedCommands(); })) {
  }
  // Handlers of a pending object may still be running further out. A dialog opened by a queued
  // command has depth 3 (main loop 1, queue 2, dialog 3), so its turns free nothing.
  if (turnDepth_ == 1 && !modal_.InModalState()) FreePendingObjects();
  UpdateMenusIfStale();
  EndBusyTime();
}

void TEventLoop::PerformQueuedCommands() {
  const ScopedValue depth(turnDepth_, turnDepth_ + 1);
  bool performed = false;
  while (auto event = queue_.NextReadyEvent()) {
    performed = true;
    menus_.MarkStale();
    std::optional<TShowProgressSection> progress;
    if (event->showsProgress) progress.emplace();
    DispatchEvent(std::move(event));
  }
  if (performed) CommandsPerformed();
}

void TEventLoop::FlushPostedCommands() {
  const ModalState::Scope busy(ModalKind::kBusy);
  PerformQueuedCommands();
}

void TEventLoop::FreeLater(std::unique_ptr<TRootObject> object) {
  toBeFreed_.push_back(std::move(object));
}

void TEventLoop::FreePendingObjects() {
  // A destructor may hand in more.
  while (!toBeFreed_.empty()) {
    // The list is taken out first, because a destructor that calls FreeLater would otherwise
    // change the vector being walked.
    for (auto& object : std::exchange(toBeFreed_, {})) object.reset();
  }
}

void TEventLoop::StartIdleTimer() {
  idleStarted_ = true;
  idleTimer_.Start(kIdlePeriod);
}

void TEventLoop::RequestIdleTurn() {
  if (idleStarted_) idleTimer_.Start(std::chrono::milliseconds::zero());
}

void TEventLoop::InstallIdleHandler(TEventTarget& handler) {
  // Removing it first avoids a duplicate and moves a handler that is installed again to the front.
  RemoveIdleHandler(handler);
  idleHandlers_.insert(idleHandlers_.begin(), &handler);
}

void TEventLoop::RemoveIdleHandler(const TEventTarget& handler) {
  // Entries whose target has gone are dropped on the way.
  std::erase_if(idleHandlers_, [&](const auto& entry) { return !entry || entry == &handler; });
}

void TEventLoop::ResetIdlePhase() {
  idlePhase_ = IdlePhase::kBegin;
  idleHasFailed_ = false;
}

bool TEventLoop::MayIdle() const {
  return !idleSuspended_ && !idleHasFailed_ && !FailureReportPending() &&
         !modal_.IsInside(ModalKind::kAlert) && !platform::IsButtonDown(platform::MouseButton::kLeft);
}

void TEventLoop::RunIdleTurn() {
  // Restarted before the check, so a refused turn is tried again 50 ms later. This also restores
  // the period after RequestIdleTurn has set it to zero.
  if (idleStarted_) idleTimer_.Start(kIdlePeriod);
  if (!MayIdle()) return;

  const ScopedValue depth(turnDepth_, turnDepth_ + 1);
  // Idle work may run a loop of its own, in which the timer still fires; MayIdle refuses those
  // turns.
  const auto noInnerTurn = SuspendIdleTimer();
  const TNoProgressSection noProgress;
  // Work that fails in every turn would bury the user in alerts: it rests until the user has acted.
  idleHasFailed_ = !ReportFailures([this] { IdleAllTargets(); });
}

void TEventLoop::IdleAllTargets() {
  // Exchanged before any target runs, so that a reset made during this turn holds for the next
  // one.
  const IdlePhase phase = std::exchange(idlePhase_, IdlePhase::kContinue);
  // Gathered first: an idle turn may close windows and change the target.
  auto targets = idleHandlers_;
  for (TEventTarget* target = target_; target; target = target->NextHandler()) targets.emplace_back(target);
  for (const auto& target : targets) {
    if (target) target->Idle(phase);
  }
}
