#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// Colours that are not multiplied by their alpha.
struct PaintedRows {
  std::array<uint8_t*, 3> colors;
  uint8_t* alpha;
  size_t rowBytes;
  int columns;
  int rows;
};

// The rows of `coverage` have no gaps.
void PaintCoveredRows(const PaintedRows& to, const uint8_t* coverage, std::array<uint8_t, 3> color);
// Leaves the colours.
void EraseCoveredRows(const PaintedRows& to, const uint8_t* coverage);
