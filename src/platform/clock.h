#pragma once

#include <chrono>
#include <cstdint>

namespace platform {

using Ticks = int64_t;
inline constexpr std::chrono::milliseconds kTickLength{16};

// The one clock of the program: steady, and safe to read from any thread.
std::chrono::steady_clock::time_point Now();

inline Ticks TickCount() {
  return Now().time_since_epoch() / kTickLength;
}

// For the script of the tests. The clock never goes back: it starts again where it stood.
void SetClockRunning(bool running);
void AdvanceClock(std::chrono::milliseconds time);

}  // namespace platform
