/*
 * Builds the outline as a chain of segments, each with its anchor, the trail of the mouse and the
 * path found along it. A move lengthens the last trail, which is stamped into the window as a
 * corridor, and the path is then searched anew from the anchor to the mouse. When the mouse leaves
 * the window or a stretch has settled, the last segment is split there and the window centres on
 * the new anchor. Only the last segment changes, until RemoveLastAnchor joins two trails again.
 */
#include "tools/edge_lasso/edge_select.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// Where the line from a pixel of the area to one outside leaves it.
LongPoint LastPixelInside(const LongRect& area, LongPoint inside, LongPoint outside) {
  // The smaller share belongs to the side that is crossed first. From (10, 10) to (10, 30) in an
  // area whose right is 21, the pinned column is 20, the share 10 / 20, and the result (10, 20).
  const LongPoint line = outside - inside;
  const LongPoint room = area.PlusSides({0, 0, -1, -1}).Pin(outside) - inside;
  const double share = std::min(line.v ? double(room.v) / line.v : 1, line.h ? double(room.h) / line.h : 1);
  return inside + LongPoint{int32_t(std::lround(line.v * share)), int32_t(std::lround(line.h * share))};
}

}  // namespace

// The size is read before the image is moved into the window, as imageSize_ is declared before
// window_.
EdgeSelect::EdgeSelect(EdgeImage image, const EdgeSelectParameters& parameters)
    : imageSize_(image.size),
      coolingThreshold_(std::clamp(parameters.coolingThreshold, 5, 40)),
      window_(std::move(image), parameters.windowSize, std::clamp(parameters.edgeThreshold, 1, 100),
              std::clamp(parameters.brushWidth, 1, 20)) {}

std::vector<LongPoint> EdgeSelect::Anchors() const {
  std::vector<LongPoint> anchors;
  for (const Segment& segment : segments_) anchors.push_back(segment.anchor);
  return anchors;
}

std::vector<LongPoint> EdgeSelect::Outline() const {
  std::vector<LongPoint> outline;
  for (const Segment& segment : segments_)
    outline.insert(outline.end(), segment.path.begin(), segment.path.end());
  // A path that reaches the next anchor shares that pixel with the segment after it, so such
  // repeats lie side by side.
  outline.erase(std::unique(outline.begin(), outline.end()), outline.end());
  return outline;
}

LongPoint EdgeSelect::MoveInside(LongPoint point) const {
  // The window's search area keeps two pixels from its border, so a point closer to the image's
  // edge could never be reached. A side of 300 leaves 2 to 297.
  return LongRect{2, 2, imageSize_.v - 3, imageSize_.h - 3}.Pin(point);
}

void EdgeSelect::BeginSegment(std::vector<LongPoint> trail) {
  const LongPoint anchor = trail.front();
  segments_.push_back({anchor, std::move(trail), {anchor}});
  window_.CenterOn(anchor);
  // Centring wiped the corridor, so all lines of the trail have to be stamped again.
  stamped_ = 0;
}

void EdgeSelect::AddAnchor(LongPoint point) {
  point = MoveInside(point);
  // Snap needs loaded samples around the point, and before the first anchor there are none.
  if (!HasAnchor()) window_.CenterOn(point);
  point = window_.Snap(point);
  if (HasAnchor() && !segments_.back().drawnByHand) {
    AddTrailPoint(point);
    FollowTrail();
  }
  BeginSegment({point});
}

void EdgeSelect::MoveTo(LongPoint point) {
  AddTrailPoint(point);
  // Without a new path no pixel was counted afresh, so there is nothing to cool.
  if (FollowTrail()) Cool();
}

void EdgeSelect::AddTrailPoint(LongPoint point) {
  segments_.back().trail.push_back(MoveInside(point));
}

void EdgeSelect::AddDragPoint(LongPoint point) {
  Segment& segment = segments_.back();
  // The first corner drops the path found along edges; later ones only add to it.
  if (!std::exchange(segment.drawnByHand, true)) segment.path = {segment.anchor};
  segment.path.push_back(MoveInside(point));
}

std::vector<LongPoint> EdgeSelect::TakeLastTrail() {
  const Segment last = std::move(segments_.back());
  segments_.pop_back();
  // The corners of a hand-drawn stretch serve as its trail, so that it can be followed along edges
  // later.
  return last.drawnByHand ? last.path : last.trail;
}

void EdgeSelect::RemoveLastAnchor() {
  const std::vector<LongPoint> rest = TakeLastTrail();
  if (!HasAnchor()) return;
  std::vector<LongPoint> trail = TakeLastTrail();
  trail.insert(trail.end(), rest.begin(), rest.end());
  BeginSegment(std::move(trail));
  // Beyond the window the outline waits for the next move: on its way along edges it leaves anchors there.
  const auto outside = FindTrailOutside();
  // The window is centred on the anchor, so there is a point before `outside`. SearchTo leaves the
  // trail alone, which keeps the iterator valid for the lines below.
  SearchTo(outside[-1]);
  std::vector<LongPoint>& path = segments_.back().path;
  path.insert(path.end(), outside, segments_.back().trail.end());
}

void EdgeSelect::Finish(LongPoint point, Closing closing) {
  AddAnchor(point);
  if (closing == Closing::kStraight) return;
  AddTrailPoint(segments_.front().anchor);
  FollowTrail();
}

bool EdgeSelect::SearchTo(LongPoint target) {
  Segment& segment = segments_.back();
  // Only new lines are stamped: with 5 points and `stamped_` at 3, just the one from the fourth to
  // the fifth.
  for (; stamped_ + 1 < segment.trail.size(); ++stamped_) {
    window_.Stamp(segment.trail[stamped_], segment.trail[stamped_ + 1]);
  }
  std::vector<LongPoint> path = window_.FindPath(segment.anchor, target);
  if (path.empty()) return false;
  segment.path = std::move(path);
  return true;
}

bool EdgeSelect::FollowTrail() {
  // A copy, because LeaveWindow adds segments and the trail moves to another one.
  const LongPoint target = segments_.back().trail.back();
  while (!window_.SearchArea().ContainsPoint(target) || !SearchTo(target)) {
    if (!LeaveWindow()) return false;
  }
  return true;
}

std::vector<LongPoint>::iterator EdgeSelect::FindTrailOutside() {
  const LongRect area = window_.SearchArea();
  return std::ranges::find_if(segments_.back().trail,
                              [&](LongPoint point) { return !area.ContainsPoint(point); });
}

// Fixes the outline towards the place where the trail first leaves the window, which moves the window on.
bool EdgeSelect::LeaveWindow() {
  std::vector<LongPoint>& trail = segments_.back().trail;
  const auto outside = FindTrailOutside();
  if (outside == trail.end()) return false;
  const LongPoint border = LastPixelInside(window_.SearchArea(), outside[-1], *outside);
  const size_t trailEnd = size_t(outside - trail.begin()) + 1;
  trail.insert(outside, border);
  stamped_ = std::min(stamped_, trailEnd - 2);
  if (!SearchTo(border)) return false;

  // The last of its best-trodden pixels. Not the anchor, or the window would stay where it is; nor the last
  // quarter, in which the path leaves the edge to meet the trail.
  const std::vector<LongPoint>& path = segments_.back().path;
  // With 20 the thresholds are 20, 10, 5, 2, 1 and 0. SearchTo has just counted each pixel of the
  // path, so in a path of two pixels or more the last of them finds a place.
  for (int threshold = coolingThreshold_;; threshold /= 2) {
    for (size_t place = path.size() * 3 / 4; place > 0; --place) {
      if (window_.PassCount(path[place]) <= threshold) continue;
      FreezeAt(place, trailEnd);
      return true;
    }
  }
}

void EdgeSelect::Cool() {
  const Segment& segment = segments_.back();
  const auto isHot = [&](LongPoint point) { return window_.PassCount(point) > coolingThreshold_; };
  // At a threshold of 20 a pixel is hot from its 21st way on, and 21 such pixels are needed.
  if (std::ranges::count_if(segment.path, isHot) <= coolingThreshold_) return;
  const auto lastHot = std::find_if(segment.path.rbegin(), segment.path.rend(), isHot);
  FreezeAt(size_t(segment.path.rend() - lastHot) - 1, segment.trail.size());
}

// A new anchor at this place of the path takes over the trail after the nearest of its first `trailEnd`
// points.
void EdgeSelect::FreezeAt(size_t place, size_t trailEnd) {
  Segment& segment = segments_.back();
  const LongPoint anchor = segment.path[place];
  const auto distance = [&](LongPoint point) { return std::hypot(point.v - anchor.v, point.h - anchor.h); };
  // Only the part of the trail already followed counts; a later stretch that passes close by would
  // otherwise swallow what lies between.
  const auto nearest = std::ranges::min_element(segment.trail.begin(),
                                                segment.trail.begin() + ptrdiff_t(trailEnd), {}, distance);
  std::vector<LongPoint> trail = {anchor};
  // Takes at least the last point, so that the new trail still ends where the old one did.
  trail.insert(trail.end(), std::min(nearest + 1, segment.trail.end() - 1), segment.trail.end());
  std::vector<LongPoint> rest(segment.path.begin() + ptrdiff_t(place), segment.path.end());

  segment.path.resize(place + 1);
  segment.trail.erase(nearest + 1, segment.trail.end());
  BeginSegment(std::move(trail));
  // The rest of the path is kept so that the outline shows no gap before the next search.
  // `segment` may dangle after the push in BeginSegment, hence back() again.
  segments_.back().path = std::move(rest);
}
