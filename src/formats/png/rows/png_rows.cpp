/*
 * Holds the inner loops over PNG rows: the Paeth filter for writing, the undoing of all five
 * filters for reading, and the comparison of pixels with a transparent colour. Filter arithmetic
 * wraps around at 256, so 5 - 10 is stored as 251 and adding 10 gives 5 again.
 */
#include "formats/png/rows/png_rows.h"

#include <algorithm>
#include <cstdlib>

namespace png {
namespace {

// Picks the neighbour nearest to left + above - corner; on a tie left goes first, then above. For
// 10, 20 and 12 the guess is 18, the distances are 8, 2 and 6, and the result is 20.
[[gnu::always_inline]] inline uint8_t Paeth(int16_t left, int16_t above, int16_t corner) {
  const auto fromLeft = static_cast<int16_t>(std::abs(above - corner));
  const auto fromAbove = static_cast<int16_t>(std::abs(left - corner));
  const auto fromCorner = static_cast<int16_t>(std::abs(left + above - 2 * corner));
  const int16_t other = fromAbove <= fromCorner ? above : corner;
  return static_cast<uint8_t>(fromLeft <= std::min(fromAbove, fromCorner) ? left : other);
}

}  // namespace

ROW_ROUTINE void ApplyPaethFilter(std::span<const uint8_t> row, const uint8_t* above, int step, uint8_t* to) {
  const uint8_t* bytes = row.data();
  const ptrdiff_t count = std::ssize(row);
  // The first pixel has nothing to its left, and with zeros there Paeth would pick `above`. The
  // row must hold at least one pixel.
  for (int i = 0; i < step; ++i) to[i] = bytes[i] - above[i];
  for (ptrdiff_t i = step; i < count; ++i)
    to[i] = bytes[i] - Paeth(bytes[i - step], above[i], above[i - step]);
}

// Works in place from left to right, since the bytes to the left must already be restored, as must
// the row above.
bool UndoFilter(Filter filter, std::span<uint8_t> row, const uint8_t* above, int step) {
  uint8_t* bytes = row.data();
  const ptrdiff_t count = std::ssize(row);
  switch (filter) {
    case Filter::kNone: return true;
    case Filter::kLeft:
      for (ptrdiff_t i = step; i < count; ++i) bytes[i] += bytes[i - step];
      return true;
    case Filter::kAbove:
      for (ptrdiff_t i = 0; i < count; ++i) bytes[i] += above[i];
      return true;
    case Filter::kAverage:
      for (int i = 0; i < step; ++i) bytes[i] += above[i] / 2;
      // The sum is an int and can't wrap before it is halved: 200 and 100 give 150.
      for (ptrdiff_t i = step; i < count; ++i) bytes[i] += (bytes[i - step] + above[i]) / 2;
      return true;
    case Filter::kPaeth:
      for (int i = 0; i < step; ++i) bytes[i] += above[i];
      for (ptrdiff_t i = step; i < count; ++i) bytes[i] += Paeth(bytes[i - step], above[i], above[i - step]);
      return true;
  }
  return false;
}

void TransparencyFromKey(ConstPlane pixels, std::span<const uint8_t> key, Plane to, LongPoint size) {
  for (LongPoint at; at.v < size.v; ++at.v) {
    // An empty key would match every pixel, so callers must leave this out when there is none.
    for (at.h = 0; at.h < size.h; ++at.h) to[at] = std::equal(key.begin(), key.end(), &pixels[at]) ? 0 : 255;
  }
}

}  // namespace png
