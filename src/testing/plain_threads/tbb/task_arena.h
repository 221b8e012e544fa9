#pragma once

#include "core/scope_guard.h"

namespace tbb {

namespace this_task_arena {

inline thread_local int threadCount = 4;

inline int max_concurrency() {
  return threadCount;
}

// No thread ever picks up another's work.
auto isolate(auto work) {
  return work();
}

}  // namespace this_task_arena

class task_arena {
public:
  explicit task_arena(int threadCount) : threadCount_(threadCount) {}

  auto execute(auto work) const {
    const ScopedValue count(this_task_arena::threadCount, threadCount_);
    return work();
  }

private:
  int threadCount_;
};

}  // namespace tbb
