#pragma once

#include "foundation/coordinates.h"

// Outlines are kept in 32nds of a pixel, in the same points and rectangles as pixels are.
inline constexpr int kSubpixelShift = 5;
inline constexpr int32_t kSubpixelsPerPixel = 1 << kSubpixelShift;

constexpr LongPoint ToSubpixel(LongPoint point) {
  return {point.v << kSubpixelShift, point.h << kSubpixelShift};
}

constexpr LongRect ToSubpixel(const LongRect& rect) {
  return LongRect::At(ToSubpixel(rect.TopLeft()), ToSubpixel(rect.Size()));
}

constexpr LongPoint FromSubpixelFloor(LongPoint point) {
  return {point.v >> kSubpixelShift, point.h >> kSubpixelShift};
}

// To the nearest, halves up.
constexpr LongPoint FromSubpixel(LongPoint point) {
  return FromSubpixelFloor(point + LongPoint{kSubpixelsPerPixel / 2, kSubpixelsPerPixel / 2});
}

constexpr LongPoint FromSubpixelCeiling(LongPoint point) {
  return FromSubpixelFloor(point + LongPoint{kSubpixelsPerPixel - 1, kSubpixelsPerPixel - 1});
}

// Every pixel that the rectangle touches.
constexpr LongRect FromSubpixelOutward(const LongRect& rect) {
  const LongPoint topLeft = FromSubpixelFloor(rect.TopLeft());
  return LongRect::At(topLeft, FromSubpixelCeiling(rect.BottomRight()) - topLeft);
}

// With a zoom factor for each axis, as ZoomScaleUp takes it. Cuts toward zero.
constexpr LongPoint ZoomPair(LongPoint point, LongPoint factors) {
  const auto zoom = [](int32_t value, int factor) {
    return ZoomScaleUp(value, factor, value < 0 ? Rounding::kUp : Rounding::kDown);
  };
  return {zoom(point.v, factors.v), zoom(point.h, factors.h)};
}

// Every pixel that the zoomed rectangle touches.
constexpr LongRect ZoomPair(const LongRect& rect, LongPoint factors) {
  return {
      ZoomScaleUp(rect.top, factors.v, Rounding::kDown), ZoomScaleUp(rect.left, factors.h, Rounding::kDown),
      ZoomScaleUp(rect.bottom, factors.v, Rounding::kUp), ZoomScaleUp(rect.right, factors.h, Rounding::kUp)};
}
