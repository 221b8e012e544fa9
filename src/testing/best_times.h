#pragma once

#include <benchmark/benchmark.h>
#include <tbb/task_arena.h>

#include <algorithm>
#include <functional>
#include <map>
#include <string>
#include <vector>

// For benchmarks that compare whole jobs by their wall time.

enum class Cores { kAll, kOne };

inline void RegisterJob(const std::string& name, Cores cores, const std::function<void()>& work) {
  const auto measure = [cores, work](benchmark::State& state) {
    // Unlike a global limit, an arena also tells the work how many cores it has.
    tbb::task_arena arena(cores == Cores::kOne ? 1 : tbb::this_task_arena::max_concurrency());
    for (auto _ : state) arena.execute(work);
  };
  const auto best = [](const std::vector<double>& times) {
    return *std::min_element(times.begin(), times.end());
  };
  benchmark::RegisterBenchmark(name.c_str(), measure)
      ->Iterations(1)
      ->Repetitions(7)
      ->ComputeStatistics("best", best)
      ->UseRealTime()
      ->Unit(benchmark::kMillisecond);
}

// Shows and keeps the best of each job's runs: the one that other programs disturbed least.
class BestTimes : public benchmark::ConsoleReporter {
public:
  BestTimes() : ConsoleReporter(OO_None) {}

  void ReportRuns(const std::vector<Run>& runs) override {
    for (const Run& run : runs) {
      if (run.aggregate_name != "best") continue;
      times_[run.run_name.function_name] = run.GetAdjustedRealTime();
      ConsoleReporter::ReportRuns({run});
    }
  }

  // 0 for a job that was filtered out.
  double Milliseconds(const std::string& name) { return times_[name]; }

private:
  std::map<std::string, double> times_;
};
