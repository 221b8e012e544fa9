#pragma once

#include "commands/preview/filter.h"
#include "filters/base/places.h"

// Turns and scales about a centre, then shifts.
struct StreakStep {
  Place centre = {};
  Place factor = 1;
  Place shift = {};
};

// The mean of the image along a movement. `stepAt` gives it from -0.5 to 0.5, and no pixel goes further than
// `longest`. Each pass is the mean of two steps that are half as long as those before, so it costs by the
// logarithm of that.
Effect StreakEffect(const std::function<StreakStep(double)>& stepAt, double longest, const LongRect& canvas);
