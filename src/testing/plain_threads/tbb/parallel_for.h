#pragma once

#include <algorithm>

#include "task_group.h"

namespace tbb {

// Neighbours, which are the likeliest to collide, always go to different threads.
template <typename Index>
void parallel_for(Index first, Index end, const auto& work) {
  const Index step = std::min<Index>(this_task_arena::max_concurrency(), end - first);
  task_group threads;
  for (Index start = first; start < first + step; ++start) {
    threads.run([=, &work] {
      for (Index index = start; index < end; index += step) work(index);
    });
  }
  threads.wait();
}

}  // namespace tbb
