#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "core/geometry.h"

namespace rows {

// The pixel x across and y down comes from h / w across and v / w down. Each of the three is x times its
// first number, plus y times its second, plus its third.
struct BackProjection {
  std::array<double, 3> h;
  std::array<double, 3> v;
  std::array<double, 3> w;
};

inline constexpr int32_t kNowhere = -1;

// For each pixel of `area`, row by row, the column and the row that it comes from. Both are kNowhere unless
// they lie in a source of that size. Answers the bounds of those that do.
LongRect ProjectBack(const BackProjection& map, const LongRect& area, LongPoint sourceSize, int32_t* columns,
                     int32_t* lines);

// `from` holds the rectangle `held` of the source.
void PickPixels(const uint8_t* from, ptrdiff_t rowStep, const LongRect& held, const int32_t* columns,
                const int32_t* lines, uint8_t fill, uint8_t* to, int count);

}  // namespace rows
