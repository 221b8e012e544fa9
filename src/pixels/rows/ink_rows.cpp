/*
 * SeparateInks stores the largest of the three samples as black and divides the three by it;
 * CombineInks multiplies them by black again, which restores them up to rounding.
 */
#include "pixels/rows/ink_rows.h"

#include <algorithm>

namespace rows {

ROW_ROUTINE void SeparateInks(const ColorPlanes& colors, Plane black, LongPoint size) {
  for (int v = 0; v < size.v; ++v) {
    uint8_t* lightest = black.Row(v);
    for (int h = 0; h < size.h; ++h) {
      lightest[h] = std::max({colors[0].Row(v)[h], colors[1].Row(v)[h], colors[2].Row(v)[h]});
    }
    for (const Plane& plane : colors) {
      uint8_t* row = plane.Row(v);
      for (int h = 0; h < size.h; ++h) {
        // Samples of 200, 100 and 50 have black 200 and become 255, 128 and 64. A black of 0
        // cannot divide, so the inks become 255.
        row[h] =
            static_cast<uint8_t>(lightest[h] == 0 ? 255 : (row[h] * 255 + lightest[h] / 2) / lightest[h]);
      }
    }
  }
}

ROW_ROUTINE void CombineInks(const ColorPlanes& inks, ConstPlane black, LongPoint size) {
  for (const Plane& plane : inks) {
    for (int v = 0; v < size.v; ++v) {
      uint8_t* row = plane.Row(v);
      const uint8_t* left = black.Row(v);
      for (int h = 0; h < size.h; ++h) row[h] = static_cast<uint8_t>((row[h] * left[h] + 127) / 255);
    }
  }
}

}  // namespace rows
