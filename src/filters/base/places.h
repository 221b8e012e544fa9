#pragma once

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>

#include "core/geometry.h"

// A place in the image: the real part runs across, the other down. Whole numbers are the middles of pixels.
using Place = std::complex<double>;

inline Place PlaceOf(LongPoint pixel) {
  return {double(pixel.h), double(pixel.v)};
}

// The pixel whose middle is at or before it.
inline LongPoint PixelAtOrBefore(Place place) {
  return {int32_t(std::floor(place.imag())), int32_t(std::floor(place.real()))};
}

inline Place CentreOf(const LongRect& rect) {
  return {(rect.left + rect.right - 1) / 2.0, (rect.top + rect.bottom - 1) / 2.0};
}

inline double HalfDiagonalOf(const LongRect& rect) {
  return std::hypot(rect.Width(), rect.Height()) / 2;
}

inline Place PinnedInto(const LongRect& rect, Place place) {
  return {std::clamp<double>(place.real(), rect.left, rect.right - 1),
          std::clamp<double>(place.imag(), rect.top, rect.bottom - 1)};
}

// From the rectangle's centre, with 1 at the middle of each side; and back.
inline Place ToUnitCircle(const LongRect& rect, Place place) {
  place -= CentreOf(rect);
  return {2 * place.real() / rect.Width(), 2 * place.imag() / rect.Height()};
}

inline Place FromUnitCircle(const LongRect& rect, Place unit) {
  return CentreOf(rect) + Place(unit.real() * rect.Width() / 2, unit.imag() * rect.Height() / 2);
}

constexpr double RadiansOf(double degrees) {
  return degrees * std::numbers::pi / 180;
}
