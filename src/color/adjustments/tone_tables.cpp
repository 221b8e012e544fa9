/*
 * Turns curves into lookup tables, and tables into effects that map each colour plane by its own
 * table. Every curve passes through TableOfCurve, which alone clamps and rounds.
 */
#include "color/adjustments/tone_tables.h"

#include <algorithm>
#include <cmath>

#include "pixels/rows/byte_rows.h"

MapTable TableOfCurve(const std::function<double(double)>& curve) {
  MapTable table;
  for (size_t level = 0; level < table.size(); ++level) {
    table[level] = uint8_t(std::lround(255 * std::clamp(curve(double(level) / 255), 0.0, 1.0)));
  }
  return table;
}

Effect TableEffect(const ToneTables& tables) {
  // The effect keeps its own copy of the tables, as it runs after the plan that made them has
  // returned.
  return {[=](const Block& from, Block& to) {
    for (int plane = 0; const MapTable& table : tables) {
      rows::MapRows(from[plane], to[plane], to.Size(), table);
      ++plane;
    }
  }};
}

Effect TableEffect(const MapTable& table) {
  return TableEffect(ToneTables{table, table, table});
}

MapTable BrightnessContrastTable(double brightness, double contrast) {
  return TableOfCurve([=](double x) {
    // Rounding must not push x above 1, or the power of 1 - x below would not be a number.
    x = std::min(Lift(x, std::exp2(brightness / 50)), 1.0);
    if (contrast < 0) return 0.5 + (x - 0.5) * (1 + contrast / 140);
    const double power = std::exp2(contrast / 70);
    // An S curve that keeps 0, 0.5 and 1. A contrast of 70 gives a power of 2, which takes 0.25 to
    // 0.1.
    return std::pow(x, power) / (std::pow(x, power) + std::pow(1 - x, power));
  });
}

ToneTables ColorBalanceTables(const std::array<double, Block::kColors>& balance) {
  // Taking off the weighted mean keeps the lightness about the same: equal amounts for all three
  // change nothing.
  const double light = 0.30 * balance[0] + 0.59 * balance[1] + 0.11 * balance[2];
  ToneTables tables;
  std::ranges::transform(balance, tables.begin(), [=](double amount) {
    return TableOfCurve([=](double x) { return Lift(x, std::exp2((amount - light) / 70)); });
  });
  return tables;
}
