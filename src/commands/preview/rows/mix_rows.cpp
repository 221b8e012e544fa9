/*
 * Mixes old samples into a result in place, either in proportion to a mask or only where it is 0.
 */
#include "commands/preview/rows/mix_rows.h"

#include "pixels/rows/sample_loop.h"

namespace rows {

ROW_ROUTINE void RestoreOutsideMask(ConstPlane original, Plane result, ConstPlane mask, LongPoint size) {
  ForEachSample(
      size,
      [](uint8_t old, uint8_t& now, uint8_t share) {
        // Adding 127 rounds to the nearest: old 100, now 200 and share 128 give 38427 / 255 = 150.
        // The largest sum, 65152, still fits 16 bits.
        now = uint8_t(uint16_t(now * share + old * (255 - share) + 127) / 255);
      },
      original, result, mask);
}

ROW_ROUTINE void RestoreWhereEmpty(ConstPlane original, Plane result, ConstPlane mask, LongPoint size) {
  ForEachSample(
      size, [](uint8_t old, uint8_t& now, uint8_t share) { now = share ? now : old; }, original, result,
      mask);
}

}  // namespace rows
