/*
 * Plays a queue of test steps from inside the pauses of the running program. Run installs a pause
 * hook; OnPause sees whether the pause suits a step, and TakeStep tries the first one and puts it
 * back if it cannot be taken yet. Waiting is added up by NoteWaiting until patience ends.
 * Ambiguous names, unexpected alerts and vain waiting all end in Fail, which reports, stops the
 * steps and quits the loops.
 */
#include "platform/testing/player.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <utility>

#include <QCoreApplication>

#include "core/scope_guard.h"
#include "platform/event_loop.h"
#include "platform/testing/finder.h"
#include "platform/window.h"

namespace platform {
namespace {

// A condition may come true without an event.
constexpr std::chrono::milliseconds kRetryPeriod{5};
// Of a longer time between two tries, the rest went to the program's work or to other processes. Leaving it
// out lets patience be short, and yet safe on a machine that is slow or busy.
constexpr std::chrono::steady_clock::duration kLongestCountedWait = kTickLength;

std::filesystem::path KeepScreenshot() {
  const std::filesystem::path programs = QCoreApplication::applicationDirPath().toStdString();
  // The folder stands beside that of the program: build/bin gives build/failures.
  const std::filesystem::path folder = programs.parent_path() / "failures";
  const testing::TestInfo* test = testing::UnitTest::GetInstance()->current_test_info();
  std::string name = test ? std::string(test->test_suite_name()) + "." + test->name() : "script";
  // Names of parameterised tests contain slashes, which would be taken for folders:
  // "Sizes/Fit.Runs/0" becomes "Sizes.Fit.Runs.0".
  std::ranges::replace(name, '/', '.');
  std::filesystem::create_directories(folder);
  SaveScreenshot(folder / (name + ".png"));
  return folder / (name + ".png");
}

}  // namespace

void ScriptPlayer::Run(const std::function<void()>& program, Where where) {
  // Does nothing itself. It wakes the loop, so that a step which could not be taken is tried again
  // without any event.
  Timer retry([] {});
  retry.Start(kRetryPeriod);
  lastPlace_ = where;
  finished_ = false;
  // An alert that is open already when the first step comes is not held against the script.
  expectsAnyAlert_ = true;
  const qt::PauseHook outer = qt::SetPauseHook([this](qt::Pause pause) { return OnPause(pause); });
  const ScopeExit end([&] {
    qt::SetPauseHook(outer);
    // With a hook from outside, the clock is left to whoever set that.
    if (!outer) SetClockRunning(true);
    steps_.clear();
    lastWait_.reset();
  });

  if (program) program();
  // Plays what is left once the program has returned, or all of it if there is none.
  RunUntil([this] { return finished_; });
  if (steps_.empty() || failed_) return;
  const ScriptStep& step = steps_.front();
  ADD_FAILURE_AT(step.where.file_name(), int(step.where.line())) << "The program quit before: " << step.what;
}

bool ScriptPlayer::OnPause(qt::Pause pause) {
  // Pauses of work are not remembered, so IsInLoop goes on telling of the loop around the work.
  // `before` lets a single poll with the button up pass; only the second in a row counts as
  // waiting.
  const qt::Pause before = pause == qt::Pause::kWork ? pause : std::exchange(pause_, pause);
  if (!TakesStepsAt(pause)) {
    if (pause == qt::Pause::kDrag && before == pause)
      NoteWaiting(lastPlace_, "the program to stop polling a button that is up");
    return false;
  }
  if (Hands::ReturnKeyboard()) return true;
  if (!steps_.empty() && !failed_) return TakeStep();
  // The first idle pause without steps marks the end and gives the loop a chance to see it. If it
  // goes on after that, AwaitReturn counts the time.
  if (pause == qt::Pause::kIdle && !std::exchange(finished_, true)) return true;
  AwaitReturn();
  return false;
}

bool ScriptPlayer::TakesStepsAt(qt::Pause pause) const {
  if (pause == qt::Pause::kIdle || pause == qt::Pause::kTracker) return true;
  return (pause == qt::Pause::kDrag && hands.HoldsButton()) || (!steps_.empty() && steps_.front().duringWork);
}

bool ScriptPlayer::TakeStep() {
  if (expectsAnyAlert_) expectedAlerts_.emplace_back(finder::TopAlert());
  expectsAnyAlert_ = false;
  // Held weakly, since the attempt may close it.
  const TWeakRef<Window> alert = NewAlert();
  // The step is taken out first, for it may run a loop in which the next ones are played.
  ScriptStep step = std::move(steps_.front());
  steps_.pop_front();
  lastPlace_ = step.where;
  // Noted before the attempt, so that steps played in a loop inside it do not meet the alert as a
  // new one.
  if (step.onAlert == OnAlert::kExpects && alert) expectedAlerts_.push_back(alert);

  if (!(alert && step.onAlert == OnAlert::kFails) && Attempt(step)) {
    lastWait_.reset();
    return true;
  }
  // A new alert that is still there fails the test at once, even if the step allows alerts, when
  // the attempt did not succeed.
  if (alert && !failed_) {
    Fail(step.where, "An alert that no step expects is in the way of " + step.what);
  } else {
    NoteWaiting(step.where, step.what);
  }
  // Back to the front, so that the order holds for the next try.
  steps_.push_front(std::move(step));
  return failed_;
}

bool ScriptPlayer::Attempt(const ScriptStep& step) {
  try {
    return step.attempt();
  } catch (const finder::Ambiguity& ambiguity) {
    // Fails without another try, unlike a plain false, which means not yet.
    Fail(step.where,
         "The name is ambiguous: " + std::to_string(ambiguity.count) + " things fit " + step.what);
    return false;
  }
}

void ScriptPlayer::AwaitReturn() {
  if (NewAlert() && !failed_) return Fail(lastPlace_, "An alert that no step expects follows the last step");
  NoteWaiting(lastPlace_, "the program to return after the last step");
}

Window* ScriptPlayer::NewAlert() const {
  Window* alert = finder::TopAlert();
  // A reference whose alert is gone is empty and matches no open one.
  const auto isIt = [&](const TWeakRef<Window>& expected) { return expected.Get() == alert; };
  return std::ranges::any_of(expectedAlerts_, isIt) ? nullptr : alert;
}

void ScriptPlayer::NoteWaiting(Where where, const std::string& what) {
  const auto now = std::chrono::steady_clock::now();
  // The first call only starts the measure at zero. After that a gap counts for at most
  // kTickLength, so the real wait can be much longer than patience.
  waited_ = lastWait_ ? waited_ + std::min(now - *lastWait_, kLongestCountedWait) : decltype(waited_){};
  lastWait_ = now;
  if (waited_ < patience) return;
  if (failed_) std::abort();  // not even Quit ends the program's loop
  Fail(where, "The script waits in vain for " + what);
}

void ScriptPlayer::Fail(Where where, const std::string& message) {
  // Taken before Quit, while what went wrong is still on the screen.
  const std::string picture = finder::FrontWidget() ? KeepScreenshot().string() : "nothing is shown";
  ADD_FAILURE_AT(where.file_name(), int(where.line()))
      << message << "\nThe screen shows: " << testing::PrintToString(VisibleTexts()) << "\nSee " << picture;
  failed_ = true;
  // Starts the measure anew, so the program has a full patience to quit before NoteWaiting aborts.
  lastWait_.reset();
  Quit();
}

}  // namespace platform
