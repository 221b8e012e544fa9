/*
 * Drives CheckForAbort and the timed sections with a clock moved by hand. The fixture replaces the
 * services with lambdas that read its own fields, so a test sets `now`, `inFront` or `escape` and
 * then polls. PollAfter advances the clock, polls once and hands back the failure code, or nothing
 * when the poll returned normally.
 */
#include "foundation/progress/abort.h"

#include <gmock/gmock.h>

#include "codes/foundation.h"
#include "foundation/progress/timed_section.h"
#include "foundation/services.h"
#include "testing/expect_failure.h"

namespace {

class AbortTest : public testing::Test {
protected:
  AbortTest() {
    EndTimedOperation();
    Services& services = GetServices();
    services.ticks = [this] { return now; };
    services.isInFront = [this] { return inFront; };
    services.isCancelRequested = [this] { return escape; };
    services.signalLongOperationEnd = [this] { ++beeps; };
  }
  // Runs while the fake services are still installed, since `services_` is destroyed after this
  // body.
  ~AbortTest() override { EndTimedOperation(); }

  std::optional<FailureCode> PollAfter(int64_t ticks, Cancelling cancelling = Cancelling::kAllowed) {
    now += ticks;
    return FailureCodeOf([&] { CheckForAbort(cancelling); });
  }

  int64_t now = int64_t{1} << 40;
  bool inFront = true;
  bool escape = false;
  int beeps = 0;

private:
  ScopedValue<Services> services_{GetServices(), Services()};
};

TEST_F(AbortTest, EscapeIsLookedForEverySixTicks) {
  EXPECT_FALSE(PollAfter(0));
  escape = true;
  // 5 ticks after the first poll Escape is not looked at yet; one more makes 6, and the poll
  // fails.
  EXPECT_FALSE(PollAfter(5));
  EXPECT_EQ(PollAfter(1), kErrSilent);
}

TEST_F(AbortTest, EscapeWaitsWhileCancellingIsNotPossible) {
  escape = true;
  EXPECT_FALSE(PollAfter(10, Cancelling::kRefused));
  {
    const TNoAbortSection outer;
    { const TNoAbortSection inner; }
    // The inner section has ended, but the outer one must still hold cancelling off.
    EXPECT_FALSE(PollAfter(10));
  }
  {
    const ScopedValue background(inFront, false);
    EXPECT_FALSE(PollAfter(10));
  }
  EXPECT_EQ(PollAfter(10), kErrSilent);
}

TEST_F(AbortTest, OnlyLongWorkThatRanToItsEndBeeps) {
  const auto beepsAfter = [&](int64_t ticks, bool cancelled) {
    const ScopedValue count(beeps, 0);
    PollAfter(0);
    const ScopedValue pressed(escape, cancelled);
    PollAfter(ticks);
    EndTimedOperation();
    return beeps;
  };
  EXPECT_EQ(beepsAfter(479, false), 0);
  EXPECT_EQ(beepsAfter(480, false), 1);
  EXPECT_EQ(beepsAfter(480, true), 0);
}

TEST_F(AbortTest, TimedSectionsCountOnce) {
  const auto pageFor = [&](int64_t ticks) {
    const TSwapTimeSection paging;
    now += ticks;
  };
  ResetTimedSectionTotals();
  pageFor(500);
  {
    const TTimedSection outer;
    now += 60;
    const TTimedSection inner;
    pageFor(40);
    // Has no effect inside the outer section, so the 40 paging ticks survive: 60 of 100 ticks were
    // work, and the allowance of 5 makes 65.
    ResetTimedSectionTotals();
  }
  EXPECT_EQ(GetTimedSectionTotals().operationTicks, 100);
  EXPECT_EQ(GetTimedSectionTotals().EfficiencyPercent(), 65);
}

}  // namespace
