/*
 * Turns clicks, drags and pointer moves into an outline that clings to edges in the photo. The
 * engine works on a reduced copy, so samples are scaled down on the way in and its outline and
 * anchors are scaled up again for display. An outline is closed through CloseAt and ended by
 * Finish, either at once or after a wait for a second click. closedAt_ marks that wait, and the
 * handlers check it so that nothing is added meanwhile.
 */
#include "tools/edge_lasso/edge_lasso_tracker.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "commands/base/photo_scale.h"
#include "document/image/image_document.h"
#include "document/image/reduced_copy.h"
#include "document/view/image_view.h"
#include "foundation/geometry/subpixel.h"
#include "pixels/flat_buffer.h"

namespace {

int EdgeReductionFor(const TImageView& view) {
  const LongPoint size = view.Document().GetBounds().Size();
  // A view shown at a quarter, with a magnification of -4, asks for a reduction of 4. The last
  // term keeps the shorter side of the copy at kSmallestEdgeImage or more. The result is at least
  // 1 only if the photo itself is that large.
  return std::min({std::max(-view.GetZoom().magnification, 1), PhotoScale(size),
                   std::min(size.v, size.h) / kSmallestEdgeImage});
}

// What is seen of the photo.
EdgeImage ReducedEdgeImage(const TImageDocument& document, int reduction) {
  const LongPoint size = document.GetBounds().Size();
  // The engine asks for areas in reduced pixels, so each is scaled up to find its source. The
  // document is held by reference and has to outlive the engine.
  const auto load = [&document, reduction](const LongRect& area, std::span<const Plane> to) {
    const LongRect source = ZoomLongRect(area, reduction);
    const ChannelSet channels = document.GetFlattenedChannels(source);
    for (size_t slot = 0; slot < to.size(); ++slot)
      LoadPlaneFromPixelBuffer(*ReduceChannel(channels[int(slot)], source, {reduction}), area, to[slot]);
  };
  const int colors = document.CountColorChannels();
  // Whole division drops a last partial row or column. A document without color channels is
  // searched by the channels it has.
  return {{size.v / reduction, size.h / reduction}, colors > 0 ? colors : document.CountChannels(), load};
}

}  // namespace

// The engine is built with reduction_, so that member has to be declared before it.
TEdgeLassoTracker::TEdgeLassoTracker(TImageView& view, const TMouseSampleReader& start,
                                     const SelectionRequest& request, const EdgeSelectParameters& parameters)
    : TPolygonTrackerBase(view, start, request),
      reduction_(EdgeReductionFor(view)),
      engine_(ReducedEdgeImage(view.Document(), reduction_), parameters) {}

void TEdgeLassoTracker::Constrain(TMouseSampleReader& sample) {
  IgnoreKeysOfMode(sample.modifiers);
  PinToBounds(sample);
}

Tracking TEdgeLassoTracker::TrackBegin(const TMouseSampleReader& press) {
  isDoubleClick_ = IsDoubleClick(press);
  const bool isOutside = !View().VisibleRectWithPasteboard().ContainsPoint(press.localPoint);
  // A press outside the visible area closes the outline, but only if there is an anchor to close
  // from.
  if (closedAt_ || !isOutside || !engine_.HasAnchor()) return Tracking::kGoesOn;
  CloseAt(press);
  return Finish();
}

Tracking TEdgeLassoTracker::HysteresisPassed(const TrackSamples& step) {
  // A drag gets an anchor where it was pressed and another on release; a click gets just the one
  // on release.
  if (!closedAt_) AddAnchor(step.start);
  return Tracking::kGoesOn;
}

Tracking TEdgeLassoTracker::TrackMove(const TrackSamples& step) {
  if (closedAt_ || !step.changed) return Tracking::kGoesOn;
  // With Option the path follows the pointer throughout the drag. Without it, one drag point is
  // added on release.
  if (step.current.modifiers.option) {
    engine_.AddDragPoint(ToEngine(step.current));
    ShowEngineOutline();
  }
  MoveRubberBand(step.current.imagePoint);
  return Tracking::kGoesOn;
}

Tracking TEdgeLassoTracker::TrackRelease(const TrackSamples& step) {
  // This is the second click after the outline was closed, so there is no more to wait for.
  if (closedAt_) return Finish();
  if (HasMoved()) engine_.AddDragPoint(ToEngine(step.current));
  const bool endsAtOnce = step.current.modifiers.command || (isDoubleClick_ && !HasMoved());
  // A drag that ends near the start does not close the outline; a click there does.
  if (!endsAtOnce && (HasMoved() || !ClosesAt(step.current))) {
    AddAnchor(step.current);
    return Tracking::kGoesOn;
  }
  CloseAt(step.current);
  if (endsAtOnce) return Finish();
  // The outline is closed but the tracker stays for the length of a double click, so that a second
  // click is taken here. TrackMoveUp finishes once the time has run out.
  closedAt_ = platform::TickCount();
  return Tracking::kGoesOn;
}

Tracking TEdgeLassoTracker::TrackMoveUp(const TrackSamples& step) {
  if (closedAt_) return platform::TickCount() - *closedAt_ > kDoubleClickTicks ? Finish() : Tracking::kGoesOn;
  const LongPoint point = ToEngine(step.current);
  // A new path is sought only at the latest sample; earlier ones just leave trail points, so the
  // search does not lag behind the pointer.
  if (point != followed_ && step.current.atEnd) {
    engine_.MoveTo(followed_ = point);
    ShowEngineOutline();
  } else if (step.changed) {
    engine_.AddTrailPoint(point);
  }
  ShowCloseCursor(step.current, step.current.modifiers.command || ClosesAt(step.current));
  return Tracking::kGoesOn;
}

Tracking TEdgeLassoTracker::TrackKey(const platform::KeyEvent& key) {
  if (!TakesBack(key) || closedAt_) return Tracking::kGoesOn;
  // The first anchor cannot be taken back alone, so the whole outline is given up.
  if (engine_.Anchors().size() <= 1) return GiveUpBy(key);
  engine_.RemoveLastAnchor();
  ShowEngineOutline();
  return Tracking::kGoesOn;
}

LongPoint TEdgeLassoTracker::ToEngine(const TMouseSampleReader& sample) const {
  const LongPoint pixel = sample.PixelUnder();
  return {pixel.v / reduction_, pixel.h / reduction_};
}

void TEdgeLassoTracker::AddAnchor(const TMouseSampleReader& sample) {
  // Remembered so that TrackMoveUp does not seek a path to the place that was just anchored.
  followed_ = ToEngine(sample);
  engine_.AddAnchor(followed_);
  ShowEngineOutline();
}

void TEdgeLassoTracker::CloseAt(const TMouseSampleReader& sample) {
  using enum EdgeSelect::Closing;
  engine_.Finish(ToEngine(sample), sample.modifiers.shift ? kAlongEdges : kStraight);
  ShowEngineOutline();
}

void TEdgeLassoTracker::ShowEngineOutline() {
  const auto inSubpixels = [side = reduction_ * kSubpixelsPerPixel](std::vector<LongPoint> points) {
    // Places a point next to the middle of its reduced pixel, not at the corner: with a side of
    // 32, position 3 becomes 96 + 16 - 1 = 111.
    for (LongPoint& point : points) point = {point.v * side + side / 2 - 1, point.h * side + side / 2 - 1};
    return points;
  };
  SetVertices(inSubpixels(engine_.Outline()), inSubpixels(engine_.Anchors()));
}
