/*
 * Reduces two blocks to one plane that holds, for each pixel, the largest difference among its
 * colours.
 */
#include "color/adjustments/damage.h"

#include <algorithm>
#include <cstdlib>

Block LargestDifferences(const Block& photo, const Block& smooth) {
  Block differences(smooth.Area(), 1);
  const size_t width = size_t(smooth.Size().h);
  // Rows are looked up by their place in the area of `smooth`, which `photo` has to cover as well.
  for (LongPoint row = smooth.Area().TopLeft(); row.v < smooth.Area().bottom; ++row.v) {
    uint8_t* most = differences.At(0, row).data;
    std::fill_n(most, width, uint8_t{0});
    for (int plane = 0; plane < Block::kColors; ++plane) {
      const uint8_t *one = smooth.At(plane, row).data, *other = photo.At(plane, row).data;
      for (size_t h = 0; h < width; ++h) most[h] = std::max(most[h], uint8_t(std::abs(one[h] - other[h])));
    }
  }
  return differences;
}
