/*
 * Makes two pieces of parallel work write the same variable and expects the thread sanitiser to
 * report it. Without __SANITIZE_THREAD__ there is no test here.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <cstdlib>
#include <thread>

#include "pixels/parallel.h"

namespace {

#ifdef __SANITIZE_THREAD__

// Without this, a clean run under the thread sanitiser would prove nothing.
TEST(ParallelDeathTest, TheSanitiserSeesARaceBetweenTwoPiecesOfWork) {
  // Runs the child as a fresh process, since forking one that already has threads is unreliable.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto race = [] {
    std::atomic<int> started = 0;
    volatile int unguarded = 0;
    ParallelFor(2, Progress::kSilent, [&](int index) {
      // Each call waits for the other to start, so two threads have to take part.
      started.fetch_add(1, std::memory_order_relaxed);
      while (started.load(std::memory_order_relaxed) < 2) std::this_thread::yield();
      unguarded = index;
    });
    // Without a reported race the child ends with 0, which EXPECT_DEATH counts as a failure.
    std::exit(0);
  };
  EXPECT_DEATH(race(), "data race");
}

#endif

}  // namespace
