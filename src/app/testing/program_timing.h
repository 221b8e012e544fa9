#pragma once

// For the benchmarks that start programs.

#include <chrono>
#include <string>
#include <vector>

// Programs that are started from now on use the desktop if there is one, else the offscreen display. Answers
// the name of that platform.
const char* ChoosePlatformForTiming();

double MillisecondsSince(std::chrono::steady_clock::time_point start);
// From the start of a built program until it says that it is ready. One that never does ends the benchmark.
double MillisecondsUntilReady(const std::string& name, const std::vector<std::string>& arguments = {});

double Median(std::vector<double> values);
