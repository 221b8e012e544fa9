/*
 * Computes where palettes come to rest, while they are dragged and when they first appear.
 * SnappingDrag derives a free outline from the pointer and asks ComputeSnap for an offset, which
 * looks at the other palettes before the edges of the work area. FindFreePlace tries places beside
 * the existing palettes and falls back on PinOutline, and AreaBetweenPalettes tells what the
 * palettes at the sides leave over. Points and rectangles give the vertical coordinate first. Only
 * SnappingDrag keeps state between calls.
 */
#include "framework/palettes/snapping.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <utility>

#include "platform/look.h"

namespace {

constexpr LongPoint kEdgeInset = {2, 2};
constexpr int32_t kSeam = 1;  // between two palettes that have snapped
constexpr int kEdgeStrength = 3;
constexpr int32_t kDeadZone = 6;  // for each unit of strength

// The first of two distances that is short enough.
std::optional<int32_t> NearOf(int32_t first, int32_t second) {
  // The order decides, not the size: 12 as the first distance wins over 3 as the second.
  if (std::abs(first) <= kSnapDistance) return first;
  if (std::abs(second) <= kSnapDistance) return second;
  return std::nullopt;
}

std::optional<LongPoint> OffsetToPalette(const LongRect& r, const LongRect& other) {
  // Side by side comes first. An outline with its left at 510 and a palette that ends at 500 give
  // 500 + 1 - 510 = -9. The bottoms, or else the tops, are then lined up if they are near.
  // Distances count along one axis only; OffsetToPalettes checks that the two are really close.
  if (const auto h = NearOf(other.right + kSeam - r.left, other.left - kSeam - r.right)) {
    return LongPoint{NearOf(other.bottom - r.bottom, other.top - r.top).value_or(0), *h};
  }
  if (const auto v = NearOf(other.bottom + kSeam - r.top, other.top - kSeam - r.bottom)) {
    return LongPoint{*v, NearOf(other.left - r.left, other.right - r.right).value_or(0)};
  }
  return std::nullopt;
}

std::optional<LongPoint> OffsetToPalettes(const LongRect& outline, std::span<const LongRect> palettes) {
  std::optional<LongPoint> best;
  int64_t largest = 0;
  for (const LongRect& other : palettes) {
    // Growing the palette by the snap distance makes the common area a measure of closeness. The
    // palette with the largest one wins, and one without any is passed over even if its edges line
    // up from afar.
    const LongRect common = other.InsetByPoint({-kSnapDistance, -kSnapDistance}).Intersect(outline);
    const int64_t overlap = int64_t{common.Width()} * common.Height();
    if (const auto offset = OffsetToPalette(outline, other); offset && overlap > largest) {
      best = offset;
      largest = overlap;
    }
  }
  return best;
}

LongPoint OffsetOfThrow(const LongRect& r, const LongRect& area, LongPoint pointer) {
  // From the middle of the area to the pointer. The longer component chooses the edge, and a tie
  // goes to top or bottom.
  const LongPoint way = pointer - area.TopLeft() - LongPoint{area.Height() / 2, area.Width() / 2};
  if (std::abs(way.h) > std::abs(way.v)) return {0, way.h > 0 ? area.right - r.right : area.left - r.left};
  return {way.v > 0 ? area.bottom - r.bottom : area.top - r.top, 0};
}

bool IsInDeadZone(LongPoint distance, int strength) {
  // 6 for a palette and 18 for an edge of the work area.
  const int32_t reach = kDeadZone * strength;
  return LongRect{-reach, -reach, reach, reach}.ContainsPoint(distance);
}

// Where something of this length may begin along one axis, nearest to the chosen end first.
std::vector<int32_t> StartsAlong(Orientation along, int32_t length, bool fromFarEnd, const LongRect& room,
                                 std::span<const LongRect> palettes) {
  const auto start = [&](const LongRect& rect) { return rect.TopLeft().Coordinate(along); };
  const auto end = [&](const LongRect& rect) { return rect.BottomRight().Coordinate(along); };
  std::vector starts = {fromFarEnd ? end(room) - length : start(room)};
  for (const LongRect& other : palettes) {
    starts.push_back(fromFarEnd ? start(other) - platform::look::kGap - length
                                : end(other) + platform::look::kGap);
  }
  // Negated for the far end, so that the largest start comes first there.
  std::ranges::sort(starts, {}, [=](int32_t value) { return fromFarEnd ? -value : value; });
  return starts;
}

}  // namespace

std::optional<Snap> ComputeSnap(const LongRect& outline, const SnapSurroundings& around,
                                std::optional<LongPoint> thrownToward) {
  const LongRect area = around.workArea.InsetByPoint(kEdgeInset);
  if (thrownToward) {
    const LongPoint offset = OffsetOfThrow(outline, area, *thrownToward);
    // Looks for palettes from the edge it was thrown to, not from where it was let go.
    return Snap{offset + OffsetToPalettes(outline + offset, around.palettes).value_or(LongPoint{})};
  }
  if (const auto offset = OffsetToPalettes(outline, around.palettes)) return Snap{*offset};

  // Each axis is judged by itself, so near a corner both can snap; an axis with nothing near stays
  // put.
  const auto v = NearOf(area.top - outline.top, area.bottom - outline.bottom);
  const auto h = NearOf(area.left - outline.left, area.right - outline.right);
  if (!v && !h) return std::nullopt;
  return Snap{{v.value_or(0), h.value_or(0)}, kEdgeStrength};
}

SnappingDrag::SnappingDrag(const LongRect& outline, LongPoint start, SnapSurroundings around)
    : outline_(outline), start_(start), around_(std::move(around)) {}

LongRect SnappingDrag::Follow(LongPoint pointer) {
  // Always reckoned from the start of the drag, so earlier snaps leave no trace in the free
  // outline.
  const LongRect free = outline_ + (pointer - start_);
  const std::optional<Snap> snap = ComputeSnap(free, around_);
  const int strength = snap ? snap->strength : 0;
  moved_ = moved_ || !IsInDeadZone(pointer - start_, strength);
  // Taking hold needs an offset inside the dead zone, holding on only that ComputeSnap still finds
  // something. Beside a palette it therefore grips at 6 and lets go beyond 16.
  engaged_ = snap && (engaged_ || (moved_ && IsInDeadZone(snap->offset, strength)));
  return engaged_ ? free + snap->offset : free;
}

LongRect SnappingDrag::ThrowToward(LongPoint pointer) {
  const LongRect free = outline_ + (pointer - start_);
  // Skips the dead zone, so a later Follow keeps hold of any snap it finds.
  moved_ = engaged_ = true;
  return free + ComputeSnap(free, around_, pointer).value_or(Snap{}).offset;
}

LongRect PinOutline(const LongRect& outline, const LongRect& area) {
  const LongPoint last = area.BottomRight() - outline.Size();
  // The max comes last so that the top left wins when the outline is larger than the area.
  return LongRect::At({std::max(std::min(outline.top, last.v), area.top),
                       std::max(std::min(outline.left, last.h), area.left)},
                      outline.Size());
}

LongRect FindFreePlace(LongPoint size, PaletteCorner corner, const SnapSurroundings& around) {
  using enum PaletteCorner;
  const bool right = corner == kTopRight || corner == kBottomRight;
  const bool bottom = corner == kBottomLeft || corner == kBottomRight;
  const LongRect room = around.workArea.InsetByPoint({platform::look::kGap, platform::look::kGap});

  // The horizontal start changes only after all vertical ones have failed, which fills one column
  // before the next begins.
  for (const int32_t h : StartsAlong(Orientation::kHorizontal, size.h, right, room, around.palettes)) {
    for (const int32_t v : StartsAlong(Orientation::kVertical, size.v, bottom, room, around.palettes)) {
      const LongRect place = LongRect::At({v, h}, size);
      const auto isInTheWay = [&](const LongRect& other) { return other.Overlaps(place); };
      if (room.ContainsRect(place) && std::ranges::none_of(around.palettes, isInTheWay)) return place;
    }
  }
  // This puts the top left on the corner itself; PinOutline then pulls the outline back inside by
  // its size.
  const LongPoint inCorner = {bottom ? room.bottom : room.top, right ? room.right : room.left};
  return PinOutline(LongRect::At(inCorner, size), room);
}

LongRect AreaBetweenPalettes(const SnapSurroundings& around) {
  // Half of the full width, not of what is left, so both passes together can't go below it.
  const int32_t narrowest = around.workArea.Width() / 2;
  LongRect area = around.workArea;
  std::vector<LongRect> palettes = around.palettes;

  // Going inward from the right lets a second column count once the first has moved the edge next
  // to it.
  std::ranges::sort(palettes, std::greater(), &LongRect::right);
  for (const LongRect& palette : palettes) {
    if (palette.right >= area.right - kSnapDistance && palette.left - area.left >= narrowest) {
      area.right = std::min(area.right, palette.left);
    }
  }
  std::ranges::sort(palettes, {}, &LongRect::left);
  for (const LongRect& palette : palettes) {
    if (palette.left <= area.left + kSnapDistance && area.right - palette.right >= narrowest) {
      area.left = std::max(area.left, palette.right);
    }
  }
  return area;
}
