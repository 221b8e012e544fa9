// The time from starting the binary to its first full paint, beside that of an empty main window of the same
// toolkit. Both run on the desktop if there is one, else offscreen.

#include <cstdio>
#include <vector>

#include "app/testing/private_home.h"
#include "app/testing/program_timing.h"

constexpr int kRounds = 21;

int main() {
  const PrivateHome home;
  const char* platform = ChoosePlatformForTiming();

  // In turns, so that both meet the same load.
  std::vector<double> ours;
  std::vector<double> empty;
  for (int round = 0; round < kRounds; ++round) {
    ours.push_back(MillisecondsUntilReady("brevanto"));
    empty.push_back(MillisecondsUntilReady("empty_window"));
  }

  std::printf("From the start of the process to the first full paint (%s, median of %d):\n", platform,
              kRounds);
  std::printf("  brevanto              %6.1f ms\n", Median(ours));
  std::printf("  empty Qt main window  %6.1f ms\n", Median(empty));
  std::printf("start %.2f\n", Median(ours) / Median(empty));
}
