#include "pixels/parallel.h"

#include <tbb/task_arena.h>
#include <tbb/task_group.h>

#include <algorithm>
#include <atomic>
#include <chrono>

#include "core/scope_guard.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/progress.h"

namespace {

using Clock = std::chrono::steady_clock;

// Between two rounds no work is under way, so the main thread can do anything.
constexpr auto kRound = std::chrono::milliseconds(40);

thread_local bool isInsideWork = false;

// Does work from index `first` on until the time is up; answers the first index that is still to do.
int RunRound(int first, int count, Clock::time_point end, const std::function<void(int)>& work) {
  std::atomic<int> next = first;
  const auto takeWork = [&] {
    const ScopedValue inside(isInsideWork, true);
    ScopeExit stopTheOthers([&] { next = count; });
    for (int index = next++; index < count; index = next++) {
      work(index);
      if (Clock::now() >= end) break;
    }
    stopTheOthers.Dismiss();
  };

  // Isolated, so that the caller does not pick up somebody else's long task while it waits.
  tbb::this_task_arena::isolate([&] {
    tbb::task_group helpers;
    const int threads = std::min(tbb::this_task_arena::max_concurrency(), count - first);
    for (int i = 1; i < threads; ++i) helpers.run(takeWork);
    helpers.run_and_wait(takeWork);
  });
  return std::min(next.load(), count);
}

int64_t Area(const LongRect& rect) {
  return int64_t{rect.Height()} * rect.Width();
}

}  // namespace

void ParallelFor(int count, Progress progress, const std::function<void(int index)>& work) {
  if (isInsideWork) {
    for (int index = 0; index < count; ++index) work(index);
  } else if (progress == Progress::kSilent) {
    if (count > 0) RunRound(0, count, Clock::time_point::max(), work);
  } else {
    for (int done = 0; done < count;) {
      CheckForAbort();
      done = RunRound(done, count, Clock::now() + kRound, work);
      UpdateProgress(done, count);
    }
  }
}

void ForEachPieceInParallel(std::span<const LongRect> pieces, Progress progress,
                            const std::function<void(const LongRect& piece)>& work) {
  ParallelFor(static_cast<int>(pieces.size()), progress, [&](int index) { work(pieces[index]); });
}

void ForEachPieceInOrder(std::span<const LongRect> pieces,
                         const std::function<void(const LongRect& piece)>& work) {
  int64_t whole = 0;
  for (const LongRect& piece : pieces) whole += Area(piece);

  int64_t done = 0;
  for (const LongRect& piece : pieces) {
    CheckForAbort();
    const auto step = BeginProgressChunk(Area(piece), done, whole);
    work(piece);
  }
}
