#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "core/failure.h"

struct AlertRequest {
  AlertNumber number = 0;
  std::array<std::string, 4> texts = {};  // stand in for ^0 to ^3
  int32_t value = 0;                      // the code of the failure that is reported, or 0
};

// Alerts answer the number of the button that was chosen.
inline constexpr int kFirstButton = 1;

// What the lower folders need from the upper ones. Every service starts as a harmless default, and the
// folder that can do better replaces it at start-up; a test does so with a ScopedValue. Main thread only.
struct Services {
  Services();

  // Default: prints to standard error and answers the first button.
  std::function<int(const AlertRequest&)> showAlert;
  // The menu text of a command, without shortcut, accelerator mark and final dots.
  std::function<std::string(CommandNumber)> commandText = [](CommandNumber) { return std::string(); };

  // Default: the platform's clock, in ticks of 16 ms.
  std::function<int64_t()> ticks;

  // Asked during long work. None of them may dispatch an event.
  std::function<bool()> isInFront = [] { return true; };
  std::function<bool()> isCancelRequested = [] { return false; };
  std::function<void()> showBusyCursor = [] {};

  // Work that took long is over: beep if the user asked for that.
  std::function<void()> signalLongOperationEnd = [] {};

  // An empty title hides the display. These two must not fail.
  std::function<void(std::string_view title)> showProgressTitle = [](std::string_view) {};
  std::function<void(int percent)> showProgressPercent = [](int) {};
};

Services& GetServices();
