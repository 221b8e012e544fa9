#pragma once

#include <array>
#include <cstdint>

#include "graphics/colors/color.h"
#include "pixels/rows/gradient_rows.h"

// The preferences store the numbers of both.
enum class GradientKind {
  kForegroundToBackground,
  kHueDownward,  // the same, by way of the hues in between
  kHueUpward,
  kForegroundToClear,
  kClearToForeground,
};
enum class GradientShape { kLinear, kRadial };

struct GradientSettings {
  static constexpr int kLeastMidpoint = 13;
  static constexpr int kMostMidpoint = 87;
  static constexpr int kMostRadialOffset = 99;

  GradientKind kind = GradientKind::kForegroundToBackground;
  GradientShape shape = GradientShape::kLinear;
  int midpoint = 50;     // percent of the distance at which it has come half way
  int radialOffset = 0;  // percent of the radius that keeps the first colour
  bool dither = true;
};

// For each step of the distance, how far the gradient has come: from 0 to rows::kGradientSteps.
using GradientProgress = std::array<int, rows::kGradientSteps + 1>;
GradientProgress BuildRamp(const GradientSettings& settings);

// Levels with eight bits of fraction.
rows::GradientRamp BuildLevelTable(const GradientProgress& ramp, uint8_t first, uint8_t last);
rows::GradientTable RoundedToLevels(const rows::GradientRamp& table);

// For one of the two kinds that turn the hue. Equal hues make a whole turn.
HSVColor ColorOnTheWay(GradientKind kind, HSVColor first, HSVColor last, int progress);
