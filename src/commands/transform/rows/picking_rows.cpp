/*
 * Finds the source pixel for each destination pixel, then copies by those lists. ProjectBack's
 * bounds tell which part of the source PickPixels will need as `held`.
 */
#include "commands/transform/rows/picking_rows.h"

#include <algorithm>

namespace rows {

LongRect ProjectBack(const BackProjection& map, const LongRect& area, LongPoint sourceSize, int32_t* columns,
                     int32_t* lines) {
  // Starts inside out, so that the first pixel found sets all four sides.
  LongRect bounds = {sourceSize.v, sourceSize.h, 0, 0};
  for (int y = area.top; y < area.bottom; ++y) {
    for (int x = area.left; x < area.right; ++x) {
      const auto at = [&](const std::array<double, 3>& terms) {
        return terms[0] * x + terms[1] * y + terms[2];
      };
      const double scale = 1 / at(map.w);
      const double h = at(map.h) * scale;
      const double v = at(map.v) * scale;
      // Tested before the casts, which then simply cut off the fraction. If w is 0 the quotients
      // are infinite or not numbers, and fail here.
      const bool isInside = h >= 0 && h < sourceSize.h && v >= 0 && v < sourceSize.v;
      const int32_t column = *columns++ = isInside ? static_cast<int32_t>(h) : kNowhere;
      const int32_t line = *lines++ = isInside ? static_cast<int32_t>(v) : kNowhere;
      if (isInside) bounds = bounds.Union({line, column, line + 1, column + 1});
    }
  }
  return bounds;
}

void PickPixels(const uint8_t* from, ptrdiff_t rowStep, const LongRect& held, const int32_t* columns,
                const int32_t* lines, uint8_t fill, uint8_t* to, int count) {
  // `from` points at the first pixel of `held`, while lines and columns count from the source's
  // origin.
  const ptrdiff_t start = held.top * rowStep + held.left;
  for (int i = 0; i < count; ++i)
    to[i] = lines[i] == kNowhere ? fill : from[lines[i] * rowStep + columns[i] - start];
}

}  // namespace rows
