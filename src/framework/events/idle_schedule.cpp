/*
 * Grants a turn at the first request, then once the set ticks have passed.
 */
#include "framework/events/idle_schedule.h"

#include "foundation/services.h"

bool IdleSchedule::TakeTurn() {
  if (frequency_ == kIdleNever) return false;
  const int64_t now = GetServices().ticks();
  if (lastTurn_ && now - *lastTurn_ < frequency_) return false;
  lastTurn_ = now;
  return true;
}
