/*
 * Finds the table entry with the smallest sum of absolute differences in red, green and blue; the
 * strict comparison keeps the lowest index among equals.
 */
#include "document/image/image_properties.h"

#include <cstdlib>

uint8_t NearestColorIndex(const IndexedColorTable& table, RGB8 color) {
  const auto distance = [&](size_t index) {
    return std::abs(table.red[index] - color[0]) + std::abs(table.green[index] - color[1]) +
           std::abs(table.blue[index] - color[2]);
  };
  size_t nearest = 0;
  for (size_t index = 1; index < table.red.size(); ++index) {
    if (distance(index) < distance(nearest)) nearest = index;
  }
  return static_cast<uint8_t>(nearest);
}
