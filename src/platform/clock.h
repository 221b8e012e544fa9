#pragma once

#include <chrono>
#include <cstdint>

namespace platform {

using Ticks = int64_t;
inline constexpr std::chrono::milliseconds kTickLength{16};

// The one clock of the program: steady, and safe to read from any thread.
inline Ticks TickCount() {
  return std::chrono::steady_clock::now().time_since_epoch() / kTickLength;
}

}  // namespace platform
