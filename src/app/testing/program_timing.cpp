/*
 * Times how long built programs take to start, on a steady clock that changes of the system time
 * do not move. The platform goes into the environment that a started program inherits, so it has
 * to be chosen before the first start.
 */
#include "app/testing/program_timing.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "app/testing/program_process.h"

const char* ChoosePlatformForTiming() {
  // A private home hides the socket of a Wayland desktop, so only X counts as one.
  unsetenv("WAYLAND_DISPLAY");
  const char* platform = std::getenv("DISPLAY") ? "xcb" : "offscreen";
  setenv("QT_QPA_PLATFORM", platform, 1);
  return platform;
}

double MillisecondsSince(std::chrono::steady_clock::time_point start) {
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

double MillisecondsUntilReady(const std::string& name, const std::vector<std::string>& arguments) {
  const auto start = std::chrono::steady_clock::now();
  ProgramProcess process(arguments, BuiltProgram(name));
  if (!process.WaitUntilReady()) {
    // The program has ended by now, so waiting for all of its error output cannot hang.
    std::fprintf(stderr, "%s did not start:\n%s", name.c_str(), process.ErrorOutput().c_str());
    std::exit(EXIT_FAILURE);
  }
  return MillisecondsSince(start);
}

double Median(std::vector<double> values) {
  std::ranges::sort(values);
  // Of an even count, the upper middle one: 4 values give index 2. At least one value is needed.
  return values[values.size() / 2];
}
