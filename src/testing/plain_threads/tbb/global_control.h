#pragma once

#include "task_arena.h"

namespace tbb {

class global_control {
public:
  enum Limit { max_allowed_parallelism };

  global_control(Limit, int threadCount) : count_(this_task_arena::threadCount, threadCount) {}

private:
  ScopedValue<int> count_;
};

}  // namespace tbb
