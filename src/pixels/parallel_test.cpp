/*
 * Tests that parallel work can be cancelled, that a failure in it reaches the caller, and that
 * threads can write to one tile together. The first two start far more work than could finish and
 * expect it to be cut short.
 */
#include "pixels/parallel.h"

#include <gmock/gmock.h>

#include <atomic>
#include <thread>

#include "foundation/progress/progress.h"
#include "foundation/services.h"
#include "pixels/testing/test_pixels.h"
#include "pixels/tile_iterator.h"
#include "testing/expect_failure.h"

namespace {

// More than any machine does before a test has seen what it waits for.
constexpr int kEndless = 1'000'000;

// Slow enough that a round ends by its time and not by running out of work.
void Dawdle(int) {
  std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

TEST(Parallel, EscapeStopsTheWorkAfterProgressWasShown) {
  const std::thread::id mainThread = std::this_thread::get_id();
  int reports = 0;
  const ScopedValue show(GetServices().showProgressPercent, [&](int) {
    EXPECT_EQ(std::this_thread::get_id(), mainThread);
    ++reports;
  });
  // Cancels only once progress was reported, so the first round has to run and a later check has
  // to raise the failure.
  const ScopedValue escape(GetServices().isCancelRequested, [&] { return reports > 0; });

  const TShowProgressSection showing;
  const TProgressTask task("Working");
  EXPECT_EQ(FailureCodeOf([] { ParallelFor(kEndless, Progress::kShown, Dawdle); }), kErrSilent);
}

TEST(Parallel, AFailureOnAnyThreadStopsAllAndReachesTheCaller) {
  std::atomic<int> started = 0;
  const auto work = [&](int index) {
    ++started;
    // Whichever thread draws index 20 fails, which need not be the calling one.
    if (index == 20) RaiseFailure(kErrEndOfFile);
    Dawdle(index);
  };
  EXPECT_EQ(FailureCodeOf([&] { ParallelFor(kEndless, Progress::kSilent, work); }), kErrEndOfFile);
  EXPECT_LT(started, kEndless);
}

TEST(Parallel, ManyThreadsWriteIntoOneSharedTile) {
  const PixelBufferRef original = NewBufferOf({0, 0, 200, 200}, Noise(1));
  for (int round = 0; round < 50; ++round) {
    // A new clone in each round shares its pages with the original again, so the threads meet at
    // the first write to a shared page.
    const PixelBufferRef clone = original->Clone();
    ForEachPieceInParallel(TBandIterator(*clone, clone->Bounds(), 1), Progress::kSilent,
                           [&](const LongRect& row) { clone->InvertRect(row); });
    ASSERT_TRUE(Shows(*clone, [noise = Noise(1)](LongPoint at) { return 255 - noise(at); }));
  }
  // The writes must have gone to the clones' own pages.
  EXPECT_TRUE(Shows(*original, Noise(1)));
}

}  // namespace
