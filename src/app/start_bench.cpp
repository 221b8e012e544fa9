// The time from starting the binary to its first full paint, beside that of an empty main window of the same
// toolkit. Both run on the desktop if there is one, else offscreen.

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

#include "app/testing/private_home.h"
#include "app/testing/program_process.h"

namespace {

constexpr int kRounds = 21;

double MillisecondsToFirstPaint(const std::string& name) {
  const auto start = std::chrono::steady_clock::now();
  ProgramProcess process({}, BuiltProgram(name));
  if (!process.WaitUntilReady()) {
    std::fprintf(stderr, "%s did not start:\n%s", name.c_str(), process.ErrorOutput().c_str());
    std::exit(EXIT_FAILURE);
  }
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

double Median(std::vector<double> values) {
  std::ranges::sort(values);
  return values[values.size() / 2];
}

}  // namespace

int main() {
  const PrivateHome home;
  // The private home hides the socket of a Wayland desktop, so only X counts as one.
  unsetenv("WAYLAND_DISPLAY");
  const char* platform = std::getenv("DISPLAY") ? "xcb" : "offscreen";
  setenv("QT_QPA_PLATFORM", platform, 1);

  // In turns, so that both meet the same load.
  std::vector<double> ours;
  std::vector<double> empty;
  for (int round = 0; round < kRounds; ++round) {
    ours.push_back(MillisecondsToFirstPaint("brevanto"));
    empty.push_back(MillisecondsToFirstPaint("empty_window"));
  }

  std::printf("From the start of the process to the first full paint (%s, median of %d):\n", platform,
              kRounds);
  std::printf("  brevanto              %6.1f ms\n", Median(ours));
  std::printf("  empty Qt main window  %6.1f ms\n", Median(empty));
  std::printf("start %.2f\n", Median(ours) / Median(empty));
}
