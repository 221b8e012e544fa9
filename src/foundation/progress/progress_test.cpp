/*
 * Records the titles and percentages that tasks, parts and updates send to the services, and
 * compares the sequences. Except in the failure test they are checked while the task still lives,
 * because the end of an outermost task sends one more 0 and an empty title.
 */
#include "foundation/progress/progress.h"

#include <gmock/gmock.h>

#include "foundation/services.h"
#include "testing/expect_failure.h"

namespace {

using testing::ElementsAre;

class ProgressTest : public testing::Test {
protected:
  ProgressTest() {
    GetServices().showProgressTitle = [this](std::string_view title) { titles.emplace_back(title); };
    GetServices().showProgressPercent = [this](int percent) { percents.push_back(percent); };
  }

  std::vector<std::string> titles;
  std::vector<int> percents;

private:
  ScopedValue<Services> services_{GetServices(), Services()};
  TShowProgressSection showing_;
};

TEST_F(ProgressTest, TheFirstUpdateIsNotShownAndOddOnesArePinned) {
  const TProgressTask task("Turning");
  UpdateProgress(1, 2);
  // The total of 0 counts as 1 and 5 is cut down to it, which gives 100; below, -3 is raised to 0.
  UpdateProgress(5, 0);
  UpdateProgress(-3, 10);
  UpdateProgress(3'000'000'000, 4'000'000'000);
  EXPECT_THAT(percents, ElementsAre(100, 0, 75));
}

TEST_F(ProgressTest, APartIsAShareOfWhatIsLeft) {
  const TProgressTask task("Turning");
  // Each part ends at once and counts as done: 50, then 50 + 12.5 = 62.5 shown as 63, then 62.5 +
  // 9.375 = 71.875 shown as 72.
  for (const double share : {0.5, 0.25, 0.25}) const auto part = BeginProgressPart(share);
  EXPECT_THAT(percents, ElementsAre(50, 63, 72));
}

TEST_F(ProgressTest, StepsAreEqualAndChunksProportional) {
  const TProgressTask task("Turning");
  {
    const auto half = BeginProgressPartOf(1, 2);
    for (int i = 0; i < 5; ++i) const auto step = BeginProgressStep(i, 5);
  }
  int64_t done = 0;
  // From 50 to 100 is left, so 1, 3 and 6 units of 10 end at 55, 70 and 100; the empty last chunk
  // stays at 100.
  for (const int64_t size : {1, 3, 6, 0}) const auto chunk = BeginProgressChunk(size, done, 10);
  EXPECT_THAT(percents, ElementsAre(10, 20, 30, 40, 50, 50, 55, 70, 100, 100));
}

TEST_F(ProgressTest, AnInnerTaskFillsThePartAroundItAndAFailureEndsAll) {
  const auto work = [] {
    const TProgressTask outer("Saving");
    const auto half = BeginProgressPart(0.5);
    const TProgressTask inner("Flattening");
    UpdateProgress(1, 2);
    // Unwinding ends the inner task's part and `half`, both at 50, and then the outer task sends
    // 0.
    RaiseFailure(kErrSilent);
  };
  EXPECT_EQ(FailureCodeOf(work), kErrSilent);
  EXPECT_THAT(titles, ElementsAre("Saving", ""));
  EXPECT_THAT(percents, ElementsAre(25, 50, 50, 0));
  EXPECT_FALSE(IsProgressShowing());
}

TEST_F(ProgressTest, SuppressedWorkLeavesTheBarAlone) {
  const TProgressTask task("Turning");
  const auto half = BeginProgressPart(0.5);
  {
    const TNoProgressSection quiet;
    const TProgressTask paging("Paging");
    const auto part = BeginProgressPart(0.1);
    UpdateProgress(1, 1);
  }
  // One fifth of the range from 0 to 50, which the quiet work has not touched.
  UpdateProgress(1, 5);
  EXPECT_THAT(percents, ElementsAre(10));
}

}  // namespace
