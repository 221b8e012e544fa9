/*
 * Blends one colour into rows of pixels by a coverage of 0 to 255, or takes coverage away from
 * them. Painting works on runs of equal coverage, which lets solid stretches be filled at once and
 * clear ones be skipped.
 */
#include "formats/artwork/drawing/rows/paint_rows.h"

#include <cstring>

namespace {

// Weighs both colours by their share of the result. Black at 128 over opaque white weighs 32640
// against 32385 and gives 127. `covered` must be above 0, or both weights could be 0 and the
// division fail.
void PaintEdgePixel(const PaintedRows& to, size_t at, int covered, std::array<uint8_t, 3> color) {
  const int over = covered * 255;
  const int under = to.alpha[at] * (255 - covered);
  const int both = over + under;
  for (int plane = 0; plane < 3; ++plane) {
    uint8_t& sample = to.colors[plane][at];
    sample = static_cast<uint8_t>((color[plane] * over + sample * under + both / 2) / both);
  }
  to.alpha[at] = static_cast<uint8_t>((both + 127) / 255);
}

}  // namespace

void PaintCoveredRows(const PaintedRows& to, const uint8_t* coverage, std::array<uint8_t, 3> color) {
  for (int row = 0; row < to.rows; ++row, coverage += to.columns) {
    for (int column = 0, end; column < to.columns; column = end) {
      const uint8_t covered = coverage[column];
      // A run ends with its row at the latest, since the next row lies `rowBytes` further on.
      for (end = column + 1; end < to.columns && coverage[end] == covered;) ++end;
      const size_t at = row * to.rowBytes + column;
      const size_t count = end - column;
      if (covered == 255) {
        for (int plane = 0; plane < 3; ++plane) std::memset(to.colors[plane] + at, color[plane], count);
        std::memset(to.alpha + at, 255, count);
      } else if (covered > 0) {
        for (size_t step = 0; step < count; ++step) PaintEdgePixel(to, at + step, covered, color);
      }
    }
  }
}

void EraseCoveredRows(const PaintedRows& to, const uint8_t* coverage) {
  const int columns = to.columns;
  for (int row = 0; row < to.rows; ++row, coverage += columns) {
    uint8_t* alpha = to.alpha + row * to.rowBytes;
    // Rounded to the nearest: alpha 200 under a coverage of 128 becomes (200 * 127 + 127) / 255 =
    // 100.
    for (int column = 0; column < columns; ++column)
      alpha[column] = static_cast<uint8_t>((alpha[column] * (255 - coverage[column]) + 127) / 255);
  }
}
