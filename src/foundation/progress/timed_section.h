#pragma once

#include <cstdint>

#include "core/signal.h"

// Add up how long operations take and how much of that is waiting for the scratch disk, for the status
// box. Nested sections count once. Main thread only.

class [[nodiscard]] TTimedSection {
public:
  TTimedSection();
  TTimedSection(const TTimedSection&) = delete;
  TTimedSection& operator=(const TTimedSection&) = delete;
  ~TTimedSection();
};

// Counts only inside a TTimedSection.
class [[nodiscard]] TSwapTimeSection {
public:
  TSwapTimeSection();
  TSwapTimeSection(const TSwapTimeSection&) = delete;
  TSwapTimeSection& operator=(const TSwapTimeSection&) = delete;
  ~TSwapTimeSection();
};

struct TimedSectionTotals {
  int64_t operationTicks = 0;
  int64_t swapTicks = 0;

  int EfficiencyPercent() const;
};

TimedSectionTotals GetTimedSectionTotals();
// Does nothing inside a TTimedSection.
void ResetTimedSectionTotals();

// An operation is over, and the totals are worth showing.
const Signal<>& TimedSectionTotalsChanged();
// Sends that, but not inside a TTimedSection.
void AnnounceTimedSectionTotals();
