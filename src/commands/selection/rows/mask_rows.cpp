/*
 * Changes one plane of 8-bit samples in place by another, through a single loop that takes the
 * rule for a sample as a lambda. The ramp uses that loop with the mask itself as the other plane,
 * shifted by a row.
 */
#include "commands/selection/rows/mask_rows.h"

#include <algorithm>

namespace rows {
namespace {

inline uint8_t LessBy(uint8_t value, uint8_t amount) {
  // Taking off no more than there is keeps the unsigned value from wrapping: 30 less 50 gives 0.
  return value - std::min(value, amount);
}

// Row after row, from the top.
inline void ChangeEachSample(Plane mask, ConstPlane other, LongPoint size, auto change) {
  for (int row = 0; row < size.v; ++row) {
    uint8_t* to = mask.Row(row);
    const uint8_t* from = other.Row(row);
    for (int column = 0; column < size.h; ++column) to[column] = change(to[column], from[column]);
  }
}

}  // namespace

ROW_ROUTINE void SubtractMask(Plane mask, ConstPlane other, LongPoint size) {
  ChangeEachSample(mask, other, size, [](uint8_t own, uint8_t taken) { return LessBy(own, taken); });
}

ROW_ROUTINE void LimitToInverse(Plane mask, ConstPlane other, LongPoint size) {
  ChangeEachSample(mask, other, size,
                   [](uint8_t own, uint8_t taken) { return std::min<uint8_t>(own, 255 - taken); });
}

ROW_ROUTINE void SpreadRampAlongColumns(Plane mask, LongPoint size, uint8_t decrement) {
  // The loop must go from the top, as each row reads the one before it already changed. With a
  // decrement of 100, a column of 0, 255, 0, 0 becomes 0, 255, 155, 55 going down; the upside-down
  // view then makes it 155, 255, 155, 55. A single row leaves nothing to do.
  for (const Plane& from : {mask, mask.UpsideDown(size.v)}) {
    ChangeEachSample(from.From({1, 0}), from, {size.v - 1, size.h},
                     [=](uint8_t own, uint8_t before) { return std::max(own, LessBy(before, decrement)); });
  }
}

}  // namespace rows
