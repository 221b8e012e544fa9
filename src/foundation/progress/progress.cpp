/*
 * Turns nested reports of progress into one percentage. An outermost task resets `bar`; a part
 * then narrows its range, UpdateProgress maps done and total into that range, and the end of the
 * part moves the start up to where the part ended. Parts must therefore end in the reverse order
 * of their beginning, as scopes do.
 */
#include "foundation/progress/progress.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "foundation/resources/resources.h"
#include "foundation/services.h"

namespace {

// Parts below this depth share the range of the one around them.
constexpr int kDeepestPart = 20;

struct Bar {
  // What is left of the innermost part, in percent.
  double start = 0;
  double end = 100;
  int position = 0;
  int depth = 0;
  bool started = false;
};

// On any but the main thread progress stays suppressed.
thread_local Bar bar;
thread_local bool taskRunning = false;
thread_local bool suppressed = true;

int Rounded(double percent) {
  return static_cast<int>(std::lround(percent));
}

}  // namespace

void UpdateProgress(int64_t done, int64_t total) {
  // Showing is tested first, so a suppressed call does not use up the unshown first one.
  if (!IsProgressShowing() || !std::exchange(bar.started, true)) return;
  total = std::max<int64_t>(total, 1);
  // Both ends are rounded before scaling, so neighbouring parts meet: one from 50 to 62.5 ends at
  // 63, where the next begins.
  const int width = Rounded(bar.end) - Rounded(bar.start);
  bar.position = Rounded(bar.start) + static_cast<int>(width * std::clamp<int64_t>(done, 0, total) / total);
  GetServices().showProgressPercent(bar.position);
}

bool IsProgressShowing() {
  return taskRunning && !suppressed;
}

TProgressPart::TProgressPart(double fraction) : begun_(IsProgressShowing()), outerEnd_(bar.end) {
  if (!begun_ || bar.depth++ >= kDeepestPart) return;
  bar.started = true;
  // Updates made before this part began may have passed its start; the bar then goes back.
  if (bar.position > Rounded(bar.start)) UpdateProgress(0, 1);
  bar.end = bar.start + (bar.end - bar.start) * std::clamp(fraction, 0.0, 1.0);
}

TProgressPart::~TProgressPart() {
  if (!begun_) return;
  if (--bar.depth < kDeepestPart) UpdateProgress(1, 1);
  bar.start = std::exchange(bar.end, outerEnd_);
}

TProgressPart BeginProgressPart(double fraction) {
  return TProgressPart(fraction);
}

TProgressPart BeginProgressPartOf(int64_t part, int64_t whole) {
  return TProgressPart(whole > 0 ? static_cast<double>(part) / static_cast<double>(whole) : 1.0);
}

TProgressPart BeginProgressStep(int64_t current, int64_t last) {
  // With 5 steps the shares of what is left are 1/5, 1/4, 1/3, 1/2 and 1, which makes each a fifth
  // of the whole.
  return BeginProgressPartOf(1, last - current);
}

TProgressPart BeginProgressChunk(int64_t part, int64_t& done, int64_t whole) {
  // The exchange yields the old `done`: 3 units of 10 after the first 1 take 3/9 of what is left.
  return BeginProgressPartOf(part, whole - std::exchange(done, done + part));
}

// `nestedPart_` is built before this. For an outermost task nothing is running yet, so it stays
// without effect; for an inner one it takes the whole range left.
TProgressTask::TProgressTask(std::string_view title) : isOutermost_(!taskRunning && !suppressed) {
  if (!isOutermost_) return;
  GetServices().showProgressTitle(title);
  bar = {};
  taskRunning = true;
}

TProgressTask::TProgressTask(ListItem title) : TProgressTask(GetIndexedString(title)) {}

TProgressTask::TProgressTask(CommandNumber command) : TProgressTask(GetServices().commandText(command)) {}

TProgressTask::~TProgressTask() {
  if (!isOutermost_) return;
  taskRunning = false;
  GetServices().showProgressPercent(0);
  GetServices().showProgressTitle({});
}

TShowProgressSection::TShowProgressSection() : ScopedValue(suppressed, false) {}

TNoProgressSection::TNoProgressSection() : ScopedValue(suppressed, true) {}
