#pragma once

#include <chrono>
#include <functional>
#include <future>
#include <utility>

#include "platform/event_loop.h"

namespace platform::chooser {

// An answer that a disk takes its time to give, or never gives.
template <typename Answer>
class Awaited {
public:
  explicit Awaited(std::function<void(Answer)> take)
      : take_(std::move(take)), lookAgain_([this] { TakeWithin(std::chrono::milliseconds(0)); }) {}

  // Most answers come within a time that nobody notices, and are taken at once. Otherwise it is false, and
  // the loop goes on waiting.
  bool Take(std::future<Answer> answer) {
    constexpr std::chrono::milliseconds kUnnoticed{300};
    constexpr std::chrono::milliseconds kTimeBetweenLooks{100};
    answer_ = std::move(answer);
    if (TakeWithin(kUnnoticed)) return true;
    lookAgain_.Start(kTimeBetweenLooks);
    return false;
  }

  bool IsWaiting() const { return answer_.valid(); }
  void Forget() {
    lookAgain_.Stop();
    answer_ = {};
  }

private:
  bool TakeWithin(std::chrono::milliseconds patience) {
    if (answer_.wait_for(patience) != std::future_status::ready) return false;
    lookAgain_.Stop();
    take_(answer_.get());
    return true;
  }

  std::function<void(Answer)> take_;
  std::future<Answer> answer_;
  Timer lookAgain_;
};

}  // namespace platform::chooser
