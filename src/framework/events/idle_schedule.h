#pragma once

#include <cstdint>
#include <optional>

enum class IdlePhase {
  kBegin,  // the first idle turn after the user did something
  kContinue,
};

inline constexpr uint32_t kIdleAlways = 0;
inline constexpr uint32_t kIdleNever = 0x7FFFFFFF;

// How often a target or a filter wants idle time.
class IdleSchedule {
public:
  void SetFrequency(uint32_t ticks) { frequency_ = ticks; }
  // True when a turn is due; that turn then counts as taken.
  bool TakeTurn();

private:
  uint32_t frequency_ = kIdleNever;
  std::optional<int64_t> lastTurn_;
};
