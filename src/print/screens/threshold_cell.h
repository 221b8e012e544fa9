#pragma once

#include <cstdint>
#include <vector>

#include "core/fixed_point.h"
#include "pixels/rows/dither_rows.h"

struct HalftoneScreen;

// A square that holds a whole number of a screen's turned cells, and so can be repeated over an image.
struct ThresholdCell {
  int side = 0;                     // at most 256
  std::vector<uint8_t> thresholds;  // 1 to 255, row by row

  // Valid while this one lives.
  rows::HalftoneCell View() const { return {{thresholds.data(), side}, {side, side}}; }
};

// `cellSize` is the device's resolution divided by the screen's frequency; it is held to 1 to 64 pixels.
// A custom shape counts as round.
ThresholdCell BuildThresholdCell(const HalftoneScreen& screen, Fixed cellSize);
