#pragma once

#include <span>
#include <utility>
#include <vector>

#include "core/geometry.h"

// Any area of the plane, as a value. A rectangle converts to one and costs no allocation.
class Region {
public:
  Region();
  Region(const LongRect& rect);
  // The union of rectangles in any order.
  explicit Region(std::span<const LongRect> rects);
  Region(const Region& other);
  Region(Region&& other) noexcept;
  Region& operator=(Region other) noexcept;
  ~Region();

  bool IsEmpty() const { return Bounds().IsEmpty(); }
  bool IsRectangular() const;
  // All zeros when the region is empty.
  LongRect Bounds() const;
  bool ContainsPoint(LongPoint point) const;
  bool Overlaps(const LongRect& rect) const;
  // They do not overlap, and come from top to bottom, then from left to right.
  std::vector<LongRect> Rects() const;

  Region& operator|=(const Region& other);
  Region& operator&=(const Region& other);
  Region& operator-=(const Region& other);
  [[nodiscard]] Region MovedBy(LongPoint distance) const;

  friend Region operator|(Region a, const Region& b) { return std::move(a |= b); }
  friend Region operator&(Region a, const Region& b) { return std::move(a &= b); }
  friend Region operator-(Region a, const Region& b) { return std::move(a -= b); }
  bool operator==(const Region& other) const;

private:
  friend struct RegionAccess;

  // Room for pixman's record, so that its header stays out of ours.
  alignas(void*) unsigned char record_[4 * sizeof(int32_t) + sizeof(void*)];
};
