#pragma once

#include <future>
#include <utility>
#include <vector>

#include "task_arena.h"

namespace tbb {

class task_group {
public:
  void run(auto work) {
    const task_arena arena(this_task_arena::max_concurrency());
    tasks_.push_back(std::async(std::launch::async, [=] { arena.execute(work); }));
  }

  // The first failure comes out when all have ended, for a future waits as it is destroyed.
  void wait() {
    for (std::future<void>& task : std::exchange(tasks_, {})) task.get();
  }

  void run_and_wait(auto work) {
    tasks_.insert(tasks_.begin(), std::async(std::launch::deferred, work));
    wait();
  }

private:
  std::vector<std::future<void>> tasks_;
};

}  // namespace tbb
