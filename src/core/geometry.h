#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

enum class Orientation { kVertical = 0, kHorizontal = 1 };

// Vertical first, as in every file that stores one. Sizes are points too.
template <typename T>
struct BasicPoint {
  T v = 0;
  T h = 0;

  constexpr T& Coordinate(Orientation along) { return along == Orientation::kHorizontal ? h : v; }
  constexpr T Coordinate(Orientation along) const { return along == Orientation::kHorizontal ? h : v; }
  constexpr bool IsBeyond(BasicPoint other) const { return v > other.v && h > other.h; }

  friend constexpr BasicPoint operator+(BasicPoint a, BasicPoint b) { return {T(a.v + b.v), T(a.h + b.h)}; }
  friend constexpr BasicPoint operator-(BasicPoint a, BasicPoint b) { return {T(a.v - b.v), T(a.h - b.h)}; }
  constexpr BasicPoint operator-() const { return {T(-v), T(-h)}; }
  constexpr BasicPoint& operator+=(BasicPoint other) { return *this = *this + other; }
  constexpr BasicPoint& operator-=(BasicPoint other) { return *this = *this - other; }
  friend constexpr bool operator==(BasicPoint, BasicPoint) = default;
};

// Half-open: the top and left edges belong to it, the bottom and right edges do not.
template <typename T>
struct BasicRect {
  using Point = BasicPoint<T>;

  T top = 0;
  T left = 0;
  T bottom = 0;
  T right = 0;

  static constexpr BasicRect OfSize(Point size) { return {0, 0, size.v, size.h}; }
  static constexpr BasicRect At(Point topLeft, Point size) { return OfSize(size) + topLeft; }
  // Two opposite corners, in any order.
  static constexpr BasicRect FromPoints(Point a, Point b) {
    return {std::min(a.v, b.v), std::min(a.h, b.h), std::max(a.v, b.v), std::max(a.h, b.h)};
  }

  constexpr Point TopLeft() const { return {top, left}; }
  constexpr Point BottomRight() const { return {bottom, right}; }
  constexpr T Width() const { return T(right - left); }
  constexpr T Height() const { return T(bottom - top); }
  constexpr Point Size() const { return {Height(), Width()}; }
  constexpr T Extent(Orientation along) const { return Size().Coordinate(along); }

  constexpr bool IsEmpty() const { return right <= left || bottom <= top; }
  // Not turned inside out; it may still be empty.
  constexpr bool IsValid() const { return right >= left && bottom >= top; }
  constexpr bool ContainsPoint(Point p) const {
    return top <= p.v && p.v < bottom && left <= p.h && p.h < right;
  }
  constexpr bool ContainsRect(const BasicRect& r) const {
    return Pin(r.TopLeft()) == r.TopLeft() && Pin(r.BottomRight()) == r.BottomRight();
  }
  constexpr bool Overlaps(const BasicRect& r) const { return !Intersect(r).IsEmpty(); }

  // The nearest point of the rectangle, its bottom and right edges included.
  constexpr Point Pin(Point p) const {
    return {std::min(std::max(p.v, top), bottom), std::min(std::max(p.h, left), right)};
  }
  // Negative amounts grow it.
  constexpr BasicRect InsetByPoint(Point by) const {
    return {T(top + by.v), T(left + by.h), T(bottom - by.v), T(right - by.h)};
  }
  constexpr BasicRect PlusSides(const BasicRect& r) const {
    return {T(top + r.top), T(left + r.left), T(bottom + r.bottom), T(right + r.right)};
  }
  constexpr BasicRect MinusSides(const BasicRect& r) const {
    return {T(top - r.top), T(left - r.left), T(bottom - r.bottom), T(right - r.right)};
  }
  // An empty operand widens the result like any other.
  constexpr BasicRect Union(const BasicRect& r) const {
    return {std::min(top, r.top), std::min(left, r.left), std::max(bottom, r.bottom),
            std::max(right, r.right)};
  }
  // Rectangles that only touch leave their common edge; those apart leave all zeros.
  constexpr BasicRect Intersect(const BasicRect& r) const {
    const BasicRect common{std::max(top, r.top), std::max(left, r.left), std::min(bottom, r.bottom),
                           std::min(right, r.right)};
    return common.IsValid() ? common : BasicRect{};
  }

  friend constexpr BasicRect operator+(const BasicRect& r, Point by) {
    return r.PlusSides({by.v, by.h, by.v, by.h});
  }
  friend constexpr BasicRect operator-(const BasicRect& r, Point by) { return r + -by; }
  constexpr BasicRect& operator+=(Point by) { return *this = *this + by; }
  constexpr BasicRect& operator-=(Point by) { return *this = *this - by; }
  friend constexpr bool operator==(const BasicRect&, const BasicRect&) = default;
};

// All coordinates of images, views, ports and windows.
using LongPoint = BasicPoint<int32_t>;
using LongRect = BasicRect<int32_t>;

// Only for records in files and resources.
using ShortPoint = BasicPoint<int16_t>;
using ShortRect = BasicRect<int16_t>;

// Unlike Intersect, every empty result is all zeros.
constexpr LongRect IntersectLongRects(const LongRect& a, const LongRect& b) {
  return a.Overlaps(b) ? a.Intersect(b) : LongRect{};
}

constexpr int16_t PinToShort(int32_t value) {
  using Limits = std::numeric_limits<int16_t>;
  return static_cast<int16_t>(std::clamp<int32_t>(value, Limits::min(), Limits::max()));
}

constexpr LongPoint ToLongPoint(ShortPoint p) {
  return {p.v, p.h};
}

constexpr LongRect ToLongRect(const ShortRect& r) {
  return {r.top, r.left, r.bottom, r.right};
}

constexpr ShortPoint ToShortPoint(LongPoint p) {
  return {PinToShort(p.v), PinToShort(p.h)};
}

constexpr ShortRect ToShortRect(const LongRect& r) {
  return {PinToShort(r.top), PinToShort(r.left), PinToShort(r.bottom), PinToShort(r.right)};
}
