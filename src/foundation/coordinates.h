#pragma once

#include <algorithm>
#include <cstdint>

#include "core/geometry.h"

// Toward minus or plus infinity, on either side of zero.
enum class Rounding { kDown, kUp };

// The divisor is positive.
constexpr int32_t DivideRounding(int32_t value, int32_t divisor, Rounding rounding) {
  const int32_t rest = value % divisor;
  return value / divisor + (rounding == Rounding::kUp ? rest > 0 : -(rest < 0));
}

// The nearest origin + k * step at or below, or at or above, the value.
constexpr int32_t AlignDown(int32_t value, int32_t origin, int32_t step) {
  return origin + DivideRounding(value - origin, step, Rounding::kDown) * step;
}
constexpr int32_t AlignUp(int32_t value, int32_t origin, int32_t step) {
  return origin + DivideRounding(value - origin, step, Rounding::kUp) * step;
}

// From image to view. A zoom factor of n magnifies n times, -n reduces n times, and 0 counts as 1.
constexpr int32_t ZoomScaleUp(int32_t value, int factor, Rounding rounding) {
  if (factor == 0) return value;
  return factor > 0 ? value * factor : DivideRounding(value, -factor, rounding);
}

// From view to image.
constexpr int32_t ZoomScaleDown(int32_t value, int factor, Rounding rounding) {
  return ZoomScaleUp(value, -factor, rounding);
}

constexpr LongPoint ZoomLongPoint(LongPoint point, int factor, Rounding rounding) {
  return {ZoomScaleUp(point.v, factor, rounding), ZoomScaleUp(point.h, factor, rounding)};
}

constexpr LongPoint UnzoomLongPoint(LongPoint point, int factor, Rounding rounding) {
  return ZoomLongPoint(point, -factor, rounding);
}

constexpr LongRect ZoomLongRect(const LongRect& rect, int factor) {
  const LongPoint topLeft = ZoomLongPoint(rect.TopLeft(), factor, Rounding::kUp);
  const LongPoint bottomRight = ZoomLongPoint(rect.BottomRight(), factor, Rounding::kUp);
  return {topLeft.v, topLeft.h, bottomRight.v, bottomRight.h};
}

// From the image pixel under the first pixel of the view's rectangle to the one under its last.
constexpr LongRect UnzoomLongRect(const LongRect& rect, int factor) {
  const LongPoint first = UnzoomLongPoint(rect.TopLeft(), factor, Rounding::kDown);
  const LongPoint last = UnzoomLongPoint(rect.BottomRight() - LongPoint{1, 1}, factor, Rounding::kDown);
  return {first.v, first.h, last.v + 1, last.h + 1};
}

// Moves a rectangle as little as it takes. One that is too large sticks out at the top and left.
[[nodiscard]] constexpr LongRect MoveRectInside(LongRect rect, const LongRect& limits) {
  rect += {std::max(limits.top - rect.top, 0), std::max(limits.left - rect.left, 0)};
  return rect - LongPoint{std::max(rect.bottom - limits.bottom, 0), std::max(rect.right - limits.right, 0)};
}
