/*
 * Gives out the steady clock plus a lead that can be changed, or a fixed moment while the clock is
 * stopped.
 */
#include "platform/clock.h"

#include <atomic>

namespace platform {
namespace {

using std::chrono::steady_clock;

constexpr steady_clock::time_point kNotStopped = steady_clock::time_point::max();

std::atomic<steady_clock::duration> clockLead{};
std::atomic<steady_clock::time_point> clockStoppedAt = kNotStopped;

}  // namespace

steady_clock::time_point Now() {
  const steady_clock::time_point stopped = clockStoppedAt;
  return stopped != kNotStopped ? stopped : steady_clock::now() + clockLead.load();
}

void SetClockRunning(bool running) {
  const steady_clock::time_point now = Now();
  // Stopped at 10 s and started at 13 s, the lead becomes -3 s. It is set before the stop is
  // lifted, so a reader in between still gets the stopped time.
  if (running && clockStoppedAt.load() != kNotStopped) clockLead = now - steady_clock::now();
  clockStoppedAt = running ? kNotStopped : now;
}

void AdvanceClock(std::chrono::milliseconds time) {
  clockLead = clockLead.load() + time;
  if (clockStoppedAt.load() != kNotStopped) clockStoppedAt = clockStoppedAt.load() + time;
}

}  // namespace platform
