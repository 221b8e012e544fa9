/*
 * Edits a polygon's points and a tail of markers, and gives their bounds, outline and edges. Each
 * change passes ApplyShapeChange a box around the points concerned and a lambda that does the
 * work. The polygon's own changes all go through ReplaceFrom, which cuts the list and appends.
 */
#include "pixels/masks/polygon_shape.h"

#include <algorithm>

namespace {

constexpr size_t kPointsThatStay = 2;

LongRect BoxAround(LongPoint first, std::span<const LongPoint> others) {
  LongRect box = LongRect::At(first, {});
  for (const LongPoint point : others) box = box.Union(LongRect::At(point, {}));
  return box;
}

// The last two, of which one is or will be the filled square.
std::span<const LongPoint> EndOf(std::span<const LongPoint> tail) {
  return tail.last(std::min<size_t>(tail.size(), 2));
}

}  // namespace

void TPolygonShape::SetLastPoint(LongPoint point) {
  ReplaceFrom(points_.empty() ? 0 : points_.size() - 1, {&point, 1});
}

bool TPolygonShape::RemoveLastPoint() {
  if (points_.size() <= kPointsThatStay) return false;
  ReplacePoints(1, {});
  return true;
}

void TPolygonShape::ReplacePoints(int count, std::span<const LongPoint> added) {
  // The min keeps the unsigned subtraction from wrapping. Of five points three can go, so a count
  // of 4 cuts at index 2.
  const size_t removable = points_.size() - std::min(points_.size(), kPointsThatStay);
  ReplaceFrom(points_.size() - std::min<size_t>(count, removable), added);
}

void TPolygonShape::Close() {
  if (isClosed_ || points_.empty()) return;
  // A lone point gets two copies, so that Points() still has two. The vector's own copies stay
  // valid while points_ grows.
  ReplaceFrom(points_.size(), std::vector(points_.size() == 1 ? 2 : 1, points_.front()));
  isClosed_ = true;
}

void TPolygonShape::ReplaceFrom(size_t first, std::span<const LongPoint> added) {
  if (first == points_.size() && added.empty()) return;
  // The line to the first changed point changes too.
  const auto old = std::span(points_).subspan(first == 0 ? 0 : first - 1);
  // When `old` is empty the polygon is too, and the test above has made sure that something is
  // added.
  const LongPoint any = old.empty() ? added.front() : old.front();
  ApplyShapeChange(BoxAround(any, old).Union(BoxAround(any, added)), [&] {
    points_.resize(first);
    points_.insert(points_.end(), added.begin(), added.end());
  });
}

LongRect TPolygonShape::GetSubpixelBounds() const {
  return points_.empty() ? LongRect{} : BoxAround(points_.front(), points_);
}

void TPolygonShape::DrawOutline(MaskPort& port, const LongRect& clip) const {
  FramePolyline(port, clip, points_);
}

void TPolygonShape::AddEdges(EdgeBuffer& edges) const {
  if (points_.empty()) return;
  edges.AddPolygonCrossings(points_);
  // This adds the side from last to first that an open polygon lacks; in a closed one both are
  // equal.
  edges.AddPolygonCrossings(std::array{points_.back(), points_.front()});
}

void TTrackedPolygonShape::AddTailPoint(LongPoint point) {
  if (!tail_.empty() && tail_.back() == point) return;
  ApplyShapeChange(BoxAround(point, EndOf(tail_)), [&] { tail_.push_back(point); });
}

bool TTrackedPolygonShape::RemoveTailPoint(LongPoint point) {
  const auto found = std::find(tail_.rbegin(), tail_.rend(), point);
  if (found == tail_.rend()) return false;
  // base() is one past the match, hence the step back.
  ApplyShapeChange(BoxAround(point, EndOf(tail_)), [&] { tail_.erase(found.base() - 1); });
  return true;
}

LongRect TTrackedPolygonShape::GetSubpixelBounds() const {
  const LongRect polygon = TPolygonShape::GetSubpixelBounds();
  if (tail_.empty()) return polygon;
  const LongRect tail = BoxAround(tail_.front(), tail_);
  // An empty polygon's default rectangle must not stretch the tail's bounds.
  return PointCount() == 0 ? tail : tail.Union(polygon);
}

void TTrackedPolygonShape::DrawOutline(MaskPort& port, const LongRect& clip) const {
  TPolygonShape::DrawOutline(port, clip);
  // Addresses are compared, so an earlier point equal to the last stays hollow.
  for (const LongPoint& point : tail_)
    StampMarker(port, point, &point == &tail_.back() ? kFilledMarker : kHollowMarker);
}
