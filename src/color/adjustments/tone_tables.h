#pragma once

#include <algorithm>
#include <array>
#include <functional>

#include "commands/preview/filter.h"

// For red, green and blue.
using ToneTables = std::array<MapTable, Block::kColors>;

// The curve takes and answers 0 to 1.
MapTable TableOfCurve(const std::function<double(double)>& curve);
Effect TableEffect(const ToneTables& tables);
Effect TableEffect(const MapTable& table);

inline float SmoothStep(float from, float to, float x) {
  const float share = std::clamp((x - from) / (to - from), 0.0f, 1.0f);
  return share * share * (3 - 2 * share);
}

// Multiplies the shadows by `gain` and keeps black and white, so that nothing clips.
constexpr double Lift(double x, double gain) {
  return gain * x / (1 + (gain - 1) * x);
}

// All from -100 to 100. The three of a balance go towards red, green and blue.
MapTable BrightnessContrastTable(double brightness, double contrast);
ToneTables ColorBalanceTables(const std::array<double, Block::kColors>& balance);
