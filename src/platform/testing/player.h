#pragma once

#include <chrono>
#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/weak_ref.h"
#include "platform/qt/input/loop.h"
#include "platform/testing/hands.h"
#include "platform/testing/script.h"

namespace platform {

// What a step makes of an alert that no earlier one has expected.
enum class OnAlert {
  kFails,    // it would answer the alert blindly
  kIgnores,  // it only ends what the hands were doing
  kExpects,  // if it can be taken
};

struct ScriptStep {
  Where where;
  std::string what;
  std::function<bool()> attempt;  // false: not yet
  OnAlert onAlert = OnAlert::kFails;
  bool duringWork = false;
};

// Takes the steps of a script in the pauses of the program, and fails the test when it cannot.
class ScriptPlayer {
public:
  void Add(ScriptStep step) { steps_.push_back(std::move(step)); }
  void Run(const std::function<void()>& program, Where where);
  bool IsFinished() const { return finished_; }
  // Whether the step under way is taken by a loop that lets timers tick.
  bool IsInLoop() const { return pause_ == qt::Pause::kIdle; }

  Hands hands;
  std::chrono::milliseconds patience{20'000};

private:
  bool OnPause(qt::Pause pause);
  bool TakesStepsAt(qt::Pause pause) const;
  bool TakeStep();
  bool Attempt(const ScriptStep& step);
  void AwaitReturn();
  Window* NewAlert() const;
  void NoteWaiting(Where where, const std::string& what);
  void Fail(Where where, const std::string& message);

  std::deque<ScriptStep> steps_;
  Where lastPlace_;
  qt::Pause pause_ = qt::Pause::kIdle;
  std::vector<TWeakRef<Window>> expectedAlerts_;
  std::optional<std::chrono::steady_clock::time_point> lastWait_;
  std::chrono::steady_clock::duration waited_{};
  bool expectsAnyAlert_ = false;
  bool finished_ = false;
  bool failed_ = false;
};

}  // namespace platform
