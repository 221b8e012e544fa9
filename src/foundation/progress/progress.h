#pragma once

#include <cstdint>
#include <string_view>

#include "codes/types.h"
#include "core/scope_guard.h"

// How far long work has come. A task is the whole bar; a part is a share of what is left of the task or
// part around it, and code inside reports from 0 to its own total without knowing where it stands:
//
//   const TProgressTask task(kCmdSave);
//   for (int i = 0; i < count; ++i) {
//     const auto step = BeginProgressStep(i, count);
//     ... UpdateProgress(row, rows);
//   }
//
// Nothing shows outside a TShowProgressSection. Main thread only.

// The first call of a task shows nothing.
void UpdateProgress(int64_t done, int64_t total);
bool IsProgressShowing();

// Counts as done when it ends.
class [[nodiscard]] TProgressPart {
public:
  explicit TProgressPart(double fraction);
  TProgressPart(const TProgressPart&) = delete;
  TProgressPart& operator=(const TProgressPart&) = delete;
  ~TProgressPart();

private:
  bool begun_;
  double outerEnd_;
};

TProgressPart BeginProgressPart(double fraction);
TProgressPart BeginProgressPartOf(int64_t part, int64_t whole);
// One of the equal steps from `current` up to, but without, `last`.
TProgressPart BeginProgressStep(int64_t current, int64_t last);
// The next `part` units of `whole`, which it adds to `done`.
TProgressPart BeginProgressChunk(int64_t part, int64_t& done, int64_t whole);

// Inside another task it keeps that one's title and takes what is left of the current part.
class [[nodiscard]] TProgressTask {
public:
  explicit TProgressTask(std::string_view title);
  explicit TProgressTask(ListItem title);
  // Titled with the command's menu text.
  explicit TProgressTask(CommandNumber command);
  TProgressTask(const TProgressTask&) = delete;
  TProgressTask& operator=(const TProgressTask&) = delete;
  ~TProgressTask();

private:
  TProgressPart nestedPart_{1.0};
  bool isOutermost_;
};

// The application holds one while it performs a command that shows progress.
class [[nodiscard]] TShowProgressSection : ScopedValue<bool> {
public:
  TShowProgressSection();
};

// For work in between that is no part of the task, such as paging.
class [[nodiscard]] TNoProgressSection : ScopedValue<bool> {
public:
  TNoProgressSection();
};
