/*
 * Turns gradient settings into lookup tables. BuildRamp maps distance to progress, BuildLevelTable
 * maps that progress to channel levels with a fraction, and RoundedToLevels drops the fraction;
 * ColorOnTheWay uses the same progress to mix two HSV colours.
 */
#include "tools/fill/gradient_tables.h"

#include <algorithm>
#include <cmath>

namespace {

using rows::kGradientSteps;

constexpr int kCurvePieces = 20;
constexpr int kFullTurn = 65536;

int RoundHalfUp(double value) {
  return int(std::floor(value + 0.5));
}

// The shift rounds down for negative differences too, and full progress gives back exactly the
// difference. Even a whole turn, 65536 * 4096, fits an int.
int ShareOfDifference(int difference, int progress) {
  return (difference * progress + kGradientSteps / 2) >> 12;
}

}  // namespace

// Straight pieces along a cubic curve that passes half the height at the midpoint.
GradientProgress BuildRamp(const GradientSettings& settings) {
  const int plain =
      settings.shape == GradientShape::kRadial ? (settings.radialOffset * kGradientSteps + 50) / 100 : 0;
  // Chosen so that the curve is at the midpoint when t is one half: 0.125 + 0.75 * control. At 50
  // percent control is 0.5, the same as for the height, and the ramp is straight. The limits of 13
  // and 87 keep it between 0 and 1, so x never runs backwards.
  const double control = (settings.midpoint / 100.0 - 0.125) * 4 / 3;

  GradientProgress ramp = {};
  for (int piece = 1, x0 = plain, y0 = 0; piece <= kCurvePieces; ++piece) {
    const double t = double(piece) / kCurvePieces;
    const double pull = 3 * t * (1 - t);
    const int x1 = plain + RoundHalfUp((kGradientSteps - plain) * (t * t * t + control * pull));
    const int y1 = RoundHalfUp(kGradientSteps * (t * t * t + 0.5 * pull));
    const int run = x1 - x0;
    // A piece can round to no width at all; the loop is then skipped, and with it the division by
    // run.
    for (int k = 0; k < run; ++k) ramp[x0 + k] = y0 + (k * (y1 - y0) + run / 2) / run;
    ramp[x1] = y1;
    x0 = x1;
    y0 = y1;
  }
  return ramp;
}

rows::GradientRamp BuildLevelTable(const GradientProgress& ramp, uint8_t first, uint8_t last) {
  rows::GradientRamp table;
  std::ranges::transform(ramp, table.begin(), [=](int progress) {
    return uint16_t(first * 256 + ShareOfDifference((last - first) * 256, progress));
  });
  return table;
}

rows::GradientTable RoundedToLevels(const rows::GradientRamp& table) {
  rows::GradientTable levels;
  // The highest entry is 65280, and adding 128 still gives 255.
  std::ranges::transform(table, levels.begin(), [](uint16_t entry) { return uint8_t((entry + 128) >> 8); });
  return levels;
}

HSVColor ColorOnTheWay(GradientKind kind, HSVColor first, HSVColor last, int progress) {
  int turn = last.hue - first.hue;
  if (kind == GradientKind::kHueDownward && turn >= 0) turn -= kFullTurn;
  if (kind == GradientKind::kHueUpward && turn <= 0) turn += kFullTurn;
  const auto moved = [=](int from, int difference) {
    // The cast wraps the hue around: from 0xE000 up to 0x4000 the turn is 0x6000, and half way
    // 0x11000 becomes 0x1000.
    return uint16_t(from + ShareOfDifference(difference, progress));
  };
  return {moved(first.hue, turn), moved(first.saturation, last.saturation - first.saturation),
          moved(first.value, last.value - first.value)};
}
