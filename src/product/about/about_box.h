#pragma once

#include <chrono>
#include <memory>

#include "codes/types.h"

class Features;
class TWindow;

// The about box as a sign of life, for a start that drags on. A quick one makes no window at all.
class Splash {
public:
  Splash();
  ~Splash();

  // Between two stages of the start, once the features are installed.
  void SetSplashStatus(ListItem stage);

private:
  std::chrono::steady_clock::time_point begun_;
  std::unique_ptr<TWindow> window_;
};

void InstallAboutBox(Features& features);
