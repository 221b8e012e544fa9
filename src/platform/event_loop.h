#pragma once

#include <chrono>
#include <functional>
#include <future>
#include <memory>
#include <utility>

#include "core/failure.h"
#include "core/weak_ref.h"
#include "platform/input.h"

class QSocketNotifier;

namespace platform {

class Window;

// Waits for one event and dispatches it: posted calls first, then input in time order, then painting, then
// timers. Every handler of the program is called from here, with nothing of the toolkit on the stack: it may
// run a loop of its own, destroy any window, or throw, and the failure comes out of this call. It may also
// return without having called anything, and returns at once when quitting.
void DispatchNextEvent();
// Dispatches until `done` or Quit. A failure ends it; calling it again goes on with the next event.
void RunUntil(const std::function<bool()>& done);

// Ends every running loop, from the innermost to the outermost.
void Quit();
bool IsQuitting();

// Has the loop make this call. Safe from any thread. A call that always posts another would keep input from
// its turn: work in the background belongs to a Timer.
void Post(std::function<void()> call);

// For any thread but the loop's: has the loop make the call, and waits for its answer. It may show dialogs.
// Fails if the program ends first.
template <typename Question>
auto AskLoop(Question question) {
  constexpr std::chrono::milliseconds kLookAtEnd{100};
  const auto task = std::make_shared<std::packaged_task<decltype(question())()>>(std::move(question));
  auto answer = task->get_future();
  Post([task] { (*task)(); });
  while (answer.wait_for(kLookAtEnd) != std::future_status::ready) {
    if (IsQuitting()) RaiseFailure(kErrSilent);
  }
  return answer.get();
}

// Ticks in every loop that dispatches, also in one that its own call started. Missed ticks are dropped.
class Timer {
public:
  explicit Timer(std::function<void()> onTick);
  ~Timer();
  Timer(const Timer&) = delete;
  Timer& operator=(const Timer&) = delete;

  // Also restarts it.
  void Start(std::chrono::milliseconds period);
  void Stop();

private:
  friend class Timers;

  std::function<void()> onTick_;
  std::chrono::milliseconds period_{};
  std::chrono::steady_clock::time_point due_;
};

// While it lives, the loop makes the call whenever there is something to read from a file descriptor.
class DescriptorWatch {
public:
  DescriptorWatch(int descriptor, std::function<void()> onReadable);
  ~DescriptorWatch();

private:
  std::unique_ptr<QSocketNotifier> notifier_;
};

// What an input event is aimed at: for the mouse what lies under it, for keys what has the focus.
struct InputTarget {
  enum class Part { kNone, kContent, kControl, kBorder, kWorkArea, kMenuBar, kStatusLine };

  Part part = Part::kNone;
  Window* window = nullptr;  // set for content, control and border (which includes the caption)
};

enum class Verdict { kPass, kTaken };

// While it lives, it sees all input before any window, control or shortcut does, and may keep it from them.
// The newest filter is asked first. Open menus and drop-down lists get their input unfiltered.
class InputFilter : public TWeakTarget {
public:
  using Judge = std::function<Verdict(const InputEvent& event, const InputTarget& target)>;

  explicit InputFilter(Judge judge);
  ~InputFilter();

  // Asks the living filters in turn, until one takes the event.
  static Verdict AskAll(const InputEvent& event, const InputTarget& target);

private:
  Judge judge_;
};

}  // namespace platform
