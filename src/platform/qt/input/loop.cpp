/*
 * Runs Qt's event processing in single steps and provides what happens between them: posted calls,
 * timers and input filters. GiveTurnToQt fetches events, which may fill the gate and the queue of
 * calls, and sleeps only if both are empty, the pause hook declines and no timer is due. The queue
 * has a lock and `quitting` is atomic; the timers, filters, held windows and the hook have neither
 * and belong to one thread. Between StartLoop and StopLoop a posted call also wakes the sleeping
 * loop.
 */
#include "platform/qt/input/loop.h"

#include <algorithm>
#include <atomic>
#include <deque>
#include <mutex>
#include <utility>
#include <vector>

#include <QAbstractEventDispatcher>
#include <QCoreApplication>
#include <QPointer>
#include <QSocketNotifier>
#include <QTimer>
#include <QWidget>

#include "core/scope_guard.h"
#include "platform/event_loop.h"
#include "platform/frame.h"
#include "platform/qt/bridge.h"
#include "platform/qt/input/gate.h"
#include "platform/window.h"

namespace platform {
namespace {

using std::chrono::milliseconds;

// Without a timer the loop still wakes now and then, which costs nothing that could be measured.
constexpr milliseconds kLongestRest{1000};

// One lock covers the queue and the sleeper, so SetSleeper(nullptr) cannot come between the check
// of the sleeper and its wakeUp. After it returns, the dispatcher is no longer used.
class PostedCalls {
public:
  void Add(std::function<void()> call) {
    const std::lock_guard lock(mutex_);
    calls_.push_back(std::move(call));
    if (sleeper_) sleeper_->wakeUp();
  }

  // Hands the call out instead of running it, for a call that posts another would wait forever for
  // the lock held here.
  std::function<void()> Take() {
    const std::lock_guard lock(mutex_);
    if (calls_.empty()) return nullptr;
    std::function<void()> call = std::move(calls_.front());
    calls_.pop_front();
    return call;
  }

  bool IsEmpty() const {
    const std::lock_guard lock(mutex_);
    return calls_.empty();
  }

  void SetSleeper(QAbstractEventDispatcher* sleeper) {
    const std::lock_guard lock(mutex_);
    sleeper_ = sleeper;
  }

private:
  mutable std::mutex mutex_;
  std::deque<std::function<void()>> calls_;
  QAbstractEventDispatcher* sleeper_ = nullptr;
};

PostedCalls postedCalls;
std::atomic<bool> quitting = false;
// True while Qt is processing events for GiveTurnToQt, whether it fetches or sleeps.
bool resting = false;
qt::PauseHook pauseHook;
std::vector<Timer*> runningTimers;
std::vector<InputFilter*> filters;
std::vector<QPointer<QWidget>> heldWindows;

void Rest(const std::function<void()>& insideQt) {
  const ScopedValue rest(resting, true);
  insideQt();
}

bool HasWork() {
  qt::Gate* gate = qt::Gate::Current();
  return !postedCalls.IsEmpty() || (gate && !gate->Waiting().empty());
}

}  // namespace

class Timers {
public:
  static bool TickOne() {
    Timer* timer = Next();
    const auto now = Now();
    if (!timer || timer->due_ > now) return false;
    // Set before the call, so a loop that runs inside it does not tick the same timer at once. It
    // counts from now, so missed ticks are dropped: with a period of 100 ms, a timer due at 0 but
    // served at 250 is next due at 350.
    timer->due_ = now + timer->period_;
    const std::function<void()> onTick = timer->onTick_;  // the call may destroy its timer
    onTick();
    return true;
  }

  static milliseconds TimeToNext() {
    const Timer* timer = Next();
    if (!timer) return kLongestRest;
    // Rounded up, for 0.4 ms cut to 0 would make the loop spin until the timer is due. An overdue
    // timer gives 0.
    return std::clamp(std::chrono::ceil<milliseconds>(timer->due_ - Now()), milliseconds(0), kLongestRest);
  }

  static bool IsDueBy(std::chrono::steady_clock::time_point time) { return Next() && Next()->due_ <= time; }

private:
  static Timer* Next() {
    const auto next = std::ranges::min_element(runningTimers, {}, &Timer::due_);
    return next == runningTimers.end() ? nullptr : *next;
  }
};

void Quit() {
  quitting = true;
}

bool IsQuitting() {
  return quitting;
}

void Post(std::function<void()> call) {
  postedCalls.Add(std::move(call));
}

Timer::Timer(std::function<void()> onTick) : onTick_(std::move(onTick)) {}

Timer::~Timer() {
  Stop();
}

void Timer::Start(milliseconds period) {
  // Keeps a timer from being listed twice when it is started while running.
  Stop();
  period_ = period;
  due_ = Now() + period;
  runningTimers.push_back(this);
}

void Timer::Stop() {
  std::erase(runningTimers, this);
}

DescriptorWatch::DescriptorWatch(int descriptor, std::function<void()> onReadable)
    : notifier_(std::make_unique<QSocketNotifier>(descriptor, QSocketNotifier::Read)) {
  QSocketNotifier* notifier = notifier_.get();
  QObject::connect(notifier, &QSocketNotifier::activated, [notifier, onReadable = std::move(onReadable)] {
    notifier->setEnabled(false);  // or every poll would post another notice
    // The notice is bound to the notifier and lapses with it. The notifier is enabled before
    // onReadable runs, since that call may destroy the watch and the notifier too.
    qt::PostNotice(notifier, [notifier, onReadable] {
      notifier->setEnabled(true);
      onReadable();
    });
  });
}

DescriptorWatch::~DescriptorWatch() = default;

InputFilter::InputFilter(Judge judge) : judge_(std::move(judge)) {
  filters.push_back(this);
}

InputFilter::~InputFilter() {
  std::erase(filters, this);
}

// The newest filter is asked first. The loop goes over a copy of weak references, so a filter may
// add or remove others; one added meanwhile is not asked about this event. If the target window
// dies, the event counts as taken, and nobody goes on to use the window.
Verdict InputFilter::AskAll(const InputEvent& event, const InputTarget& target) {
  const TWeakRef<Window> window = target.window;
  for (const auto& filter : std::vector<TWeakRef<InputFilter>>(filters.rbegin(), filters.rend())) {
    if (!filter) continue;
    const Judge judge = filter->judge_;  // the call may destroy its filter
    if (judge(event, target) == Verdict::kTaken) return Verdict::kTaken;
    if (target.window && !window) return Verdict::kTaken;
  }
  return Verdict::kPass;
}

namespace qt {

void StartLoop() {
  postedCalls.SetSleeper(QAbstractEventDispatcher::instance());
}

// Calls still waiting are destroyed without being run, and `quitting` is reset so that a later
// loop does not end at once.
void StopLoop() {
  postedCalls.SetSleeper(nullptr);
  while (postedCalls.Take()) {
  }
  quitting = false;
}

bool RunPostedCall() {
  const std::function<void()> call = postedCalls.Take();
  if (call) call();
  return call != nullptr;
}

// A hook that answers true prevents the sleep, and so does a timer that ticked, because either may
// have made new work.
void GiveTurnToQt(bool mayRest) {
  Rest(FetchEvents);
  if (!mayRest || HasWork()) return;
  if (pauseHook && pauseHook(Pause::kIdle)) return;
  if (!Timers::TickOne()) Rest([] { WaitForEvents(Timers::TimeToNext()); });
}

void HoldDrawing(QWidget& topLevel) {
  topLevel.setUpdatesEnabled(false);
  heldWindows.emplace_back(&topLevel);
  Post([] {});  // the loop must not rest meanwhile
}

void FlushDrawing() {
  // The list is emptied first, so a window held during a repaint waits for the next flush.
  for (const QPointer<QWidget>& window : std::exchange(heldWindows, {})) {
    if (!window) continue;
    window->setUpdatesEnabled(true);
    // If the window was first exposed meanwhile, Qt has dropped that paint and would never ask for another.
    window->repaint();
  }
  // A widget that was just shown takes two steps to the screen.
  QCoreApplication::sendPostedEvents(nullptr, QEvent::UpdateLater);
  QCoreApplication::sendPostedEvents(nullptr, QEvent::UpdateRequest);
}

void FetchEvents() {
  if (!Gate::Current()) return;
  FlushDrawing();
  QCoreApplication::processEvents();
  // Qt leaves this to exec(). It is safe in any of our loops, for none has Qt on its stack.
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

// processEvents has no time limit when it waits for events, so the alarm supplies the event that
// ends the wait.
void WaitForEvents(milliseconds longest) {
  if (!Gate::Current()) return;
  QTimer alarm;
  alarm.setTimerType(Qt::PreciseTimer);
  alarm.start(longest);
  QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

// If the loop is not resting, the call is dropped and not put off. While it runs `resting` is
// false, so a request made from inside it is dropped too, unless the loop rests again.
void RunIfLoopRests(const std::function<void()>& call) {
  if (!resting) return;
  const ScopedValue working(resting, false);
  call();
}

bool Poll(Pause pause) {
  FetchEvents();
  // Catches windows that were held while the events ran; otherwise they would stay frozen until
  // the next fetch.
  if (!heldWindows.empty()) FlushDrawing();
  return pauseHook && pauseHook(pause);
}

PauseHook SetPauseHook(PauseHook hook) {
  return std::exchange(pauseHook, std::move(hook));
}

bool IsTimerDueBy(std::chrono::steady_clock::time_point time) {
  return Timers::IsDueBy(time);
}

void PostNotice(QObject* sender, std::function<void()> notice) {
  Post([alive = QPointer<QObject>(sender), notice = std::move(notice)] {
    if (alive) notice();
  });
}

// Bound to the frame that exists when it is posted, so a later frame never gets a notice meant for
// an earlier one.
void PostToFrame(std::function<void(Frame&)> notice) {
  Post([frame = TWeakRef<Frame>(Frame::Current()), notice = std::move(notice)] {
    if (frame) notice(*frame);
  });
}

}  // namespace qt
}  // namespace platform
