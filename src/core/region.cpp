/*
 * Implements regions on top of pixman's 32-bit regions, which live inside the bytes of record_.
 * Each constructor first makes a valid empty region and then fills it, so the destructor always
 * meets an initialized record. RegionAccess is the friend that turns those bytes into pixman's
 * type, and Check turns a false result from pixman into an out-of-memory failure.
 */
#include "core/region.h"

#include <pixman.h>

#include <new>

#include "core/failure.h"

struct RegionAccess {
  // On a 64-bit system both are 24 bytes: four 32-bit coordinates and one pointer.
  static_assert(sizeof(pixman_region32_t) == sizeof(Region::record_));

  // This only begins the record's lifetime and sets no values. pixman_region32_init has to follow
  // before any other call.
  static pixman_region32_t* Create(Region& region) { return new (region.record_) pixman_region32_t; }

  // Older releases of pixman take no const pointers, even where they only read.
  static pixman_region32_t* Record(const Region& region) {
    return std::launder(reinterpret_cast<pixman_region32_t*>(const_cast<Region&>(region).record_));
  }
};

namespace {

pixman_region32_t* Record(const Region& region) {
  return RegionAccess::Record(region);
}

// Both kinds exclude their right and bottom edges, so the coordinates need no adjustment.
pixman_box32_t ToBox(const LongRect& rect) {
  return {rect.left, rect.top, rect.right, rect.bottom};
}

LongRect ToRect(const pixman_box32_t& box) {
  return {box.y1, box.x1, box.y2, box.x2};
}

void Check(pixman_bool_t succeeded) {
  if (!succeeded) RaiseFailure(kErrOutOfMemory);
}

}  // namespace

Region::Region() {
  pixman_region32_init(RegionAccess::Create(*this));
}

Region::Region(const LongRect& rect) : Region() {
  if (rect.IsEmpty()) return;
  pixman_box32_t box = ToBox(rect);
  pixman_region32_reset(Record(*this), &box);
}

Region::Region(std::span<const LongRect> rects) : Region() {
  std::vector<pixman_box32_t> boxes;
  for (const LongRect& rect : rects) {
    if (!rect.IsEmpty()) boxes.push_back(ToBox(rect));
  }
  Check(pixman_region32_init_rects(Record(*this), boxes.data(), static_cast<int>(boxes.size())));
}

Region::Region(const Region& other) : Region() {
  // The delegated constructor has finished by now, so if Check raises, the destructor still runs
  // and releases the record.
  Check(pixman_region32_copy(Record(*this), Record(other)));
}

Region::Region(Region&& other) noexcept : Region() {
  // The other region is left empty and still valid. Nothing here allocates, which noexcept relies
  // on.
  std::swap(*Record(*this), *Record(other));
}

// The copy is made for the parameter, before this region is touched, so a failed copy leaves it
// unchanged. The old contents go with the parameter.
Region& Region::operator=(Region other) noexcept {
  std::swap(*Record(*this), *Record(other));
  return *this;
}

Region::~Region() {
  pixman_region32_fini(Record(*this));
}

bool Region::IsRectangular() const {
  // An empty region has no rectangles and so counts as rectangular too.
  return pixman_region32_n_rects(Record(*this)) <= 1;
}

LongRect Region::Bounds() const {
  if (!pixman_region32_not_empty(Record(*this))) return {};
  return ToRect(*pixman_region32_extents(Record(*this)));
}

bool Region::ContainsPoint(LongPoint point) const {
  return pixman_region32_contains_point(Record(*this), point.h, point.v, nullptr);
}

bool Region::Overlaps(const LongRect& rect) const {
  if (rect.IsEmpty()) return false;
  pixman_box32_t box = ToBox(rect);
  // Both a partial and a full cover count as overlapping.
  return pixman_region32_contains_rectangle(Record(*this), &box) != PIXMAN_REGION_OUT;
}

std::vector<LongRect> Region::Rects() const {
  int count = 0;
  const pixman_box32_t* boxes = pixman_region32_rectangles(Record(*this), &count);
  std::vector<LongRect> rects(count);
  std::transform(boxes, boxes + count, rects.begin(), ToRect);
  return rects;
}

Region& Region::operator|=(const Region& other) {
  Check(pixman_region32_union(Record(*this), Record(*this), Record(other)));
  return *this;
}

Region& Region::operator&=(const Region& other) {
  Check(pixman_region32_intersect(Record(*this), Record(*this), Record(other)));
  return *this;
}

Region& Region::operator-=(const Region& other) {
  Check(pixman_region32_subtract(Record(*this), Record(*this), Record(other)));
  return *this;
}

Region Region::MovedBy(LongPoint distance) const {
  Region moved = *this;
  pixman_region32_translate(Record(moved), distance.h, distance.v);
  return moved;
}

bool Region::operator==(const Region& other) const {
  // An empty region remembers where it last was, and pixman compares that too.
  if (IsEmpty() || other.IsEmpty()) return IsEmpty() == other.IsEmpty();
  return pixman_region32_equal(Record(*this), Record(other));
}
