/*
 * Adds up ticks with two stopwatches, one for operations and one for paging. Each reads the clock
 * only at its outermost Enter and Leave, so nested sections are not counted twice, and the
 * destructors of the sections put the results into `totals`.
 */
#include "foundation/progress/timed_section.h"

#include <algorithm>
#include <cmath>

#include "foundation/services.h"

namespace {

class NestedStopwatch {
public:
  bool IsRunning() const { return depth_ > 0; }
  void Enter() {
    if (depth_++ == 0) start_ = GetServices().ticks();
  }
  // The ticks since the outermost Enter, or 0 for an inner one.
  int64_t Leave() { return --depth_ == 0 ? GetServices().ticks() - start_ : 0; }

private:
  int depth_ = 0;
  int64_t start_ = 0;
};

NestedStopwatch operationWatch;
NestedStopwatch swapWatch;
TimedSectionTotals totals;
Signal<> totalsChanged;

}  // namespace

TTimedSection::TTimedSection() {
  operationWatch.Enter();
}

TTimedSection::~TTimedSection() {
  totals.operationTicks += operationWatch.Leave();
}

TSwapTimeSection::TSwapTimeSection() {
  swapWatch.Enter();
}

TSwapTimeSection::~TSwapTimeSection() {
  // Leave must run even outside an operation to keep the depth balanced; its ticks are then
  // dropped.
  const int64_t ticks = swapWatch.Leave();
  if (operationWatch.IsRunning()) totals.swapTicks += ticks;
}

int TimedSectionTotals::EfficiencyPercent() const {
  constexpr int kAllowance = 5;  // a little paging is normal
  if (operationTicks == 0) return 100;
  const double working =
      static_cast<double>(operationTicks - swapTicks) / static_cast<double>(operationTicks);
  // 60 working ticks of 100 give 60 + 5 = 65; without paging, 105 is cut to 100.
  return std::clamp(static_cast<int>(std::lround(100 * working)) + kAllowance, 0, 100);
}

TimedSectionTotals GetTimedSectionTotals() {
  return totals;
}

void ResetTimedSectionTotals() {
  // During an operation swapTicks may already hold paging whose operationTicks are added only at
  // the end, so clearing would part the two.
  if (!operationWatch.IsRunning()) totals = {};
}

const Signal<>& TimedSectionTotalsChanged() {
  return totalsChanged;
}

void AnnounceTimedSectionTotals() {
  if (!operationWatch.IsRunning()) totalsChanged.Emit();
}
