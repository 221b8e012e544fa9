#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "shell/preferences_record.h"

// Where a ruler's ticks stand, how long they are and what they read. Tick 0 is at the origin.
struct RulerScale {
  static constexpr int32_t kLabelTickLength = 14;
  static constexpr int32_t kDigitSize = 8;  // along the ruler, at most

  int32_t TickLength(int32_t tick) const;
  // Empty for a tick without a number. It has no sign. Of numbers too long for their room, every other
  // one is left out.
  std::string Label(int32_t tick) const;

  friend bool operator==(const RulerScale&, const RulerScale&) = default;

  double spacing = 1;  // in the view's pixels
  int32_t labelMultiplier = 1;
  // Every how manieth tick has each length, the longest first; 0 where none has.
  std::array<int32_t, 6> levels = {};
};

// `zoom` is the size of an image pixel in the view.
RulerScale ComputeTickScale(RulerUnit unit, double pixelsPerInch, double zoom, double pointsPerInch);
