/*
 * Spreads colours along columns, from stronger pixels into those that are no stronger than what
 * arrives, once down and once up.
 */
#include "commands/layers/rows/spread_rows.h"

namespace rows {
namespace {

ROW_ROUTINE void SpreadIntoRow(const uint8_t* __restrict fromStrengths, const uint8_t* __restrict fromColors,
                               uint8_t* __restrict strengths, uint8_t* __restrict colors, int count) {
  for (int i = 0; i < count; ++i) {
    // Strength drops by 1 a row but stops at 1, so 5 arrives as 4 and 1 stays 1. Strength 0
    // carries nothing.
    const uint8_t carried = uint8_t(fromStrengths[i] - (fromStrengths[i] > 1));
    const uint8_t carriedColor = fromColors[i];
    // On a tie the arriving colour wins.
    const bool takes = (carried != 0) & (carried >= strengths[i]);
    colors[i] = takes ? carriedColor : colors[i];
    strengths[i] = takes ? carried : strengths[i];
  }
}

void SpreadDown(Plane strengths, Plane colors, LongPoint size) {
  for (int row = 1; row < size.v; ++row) {
    SpreadIntoRow(strengths.Row(row - 1), colors.Row(row - 1), strengths.Row(row), colors.Row(row), size.h);
  }
}

}  // namespace

void SpreadAlongColumns(Plane strengths, Plane colors, LongPoint size) {
  SpreadDown(strengths, colors, size);
  // The same pass on flipped planes runs upwards, and starts from what the first has spread.
  SpreadDown(strengths.UpsideDown(size.v), colors.UpsideDown(size.v), size);
}

}  // namespace rows
