/*
 * While the user draws, these trackers collect the outline, and at the end they post a command or
 * an event instead of changing the selection themselves. The marquee decides on release what its
 * rectangle becomes. The polygon trackers share a shape whose last point is the rubber band, so it
 * has one point more than there are corners until Finish removes that point, closes the shape and
 * posts it. The freehand and the polygon lasso differ in which mouse steps fix a corner and which
 * merely move the band.
 */
#include "tools/selection/selection_trackers.h"

#include <algorithm>
#include <utility>

#include "codes/tools/selection.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/geometry/subpixel.h"
#include "framework/application/application_base.h"
#include "graphics/drawing/pictures.h"
#include "pixels/masks/mask_source.h"
#include "tools/base/tool_box.h"

namespace {

constexpr LongPoint kLargestEllipse = {65535, 65535};

// The feather goes from whole pixels to 16.16 fixed point: 3 becomes 196608, and the tools' limit
// of 250 becomes 16384000, which still fits in 32 bits.
void PostShape(TImageView& view, const SelectionRequest& request, ShapeRef shape) {
  const MaskSourceRef source =
      NewFeatheredShapeSource(std::move(shape), request.antiAlias, request.feather << 16);
  PostSelectionChange(request.command, view, {request.mode, source, request.cutOff});
}

// A click outlines nothing. Adding or subtracting nothing leaves the selection alone, while
// replacing it by nothing or intersecting with nothing removes it.
void PostClick(TImageView& view, SelectionMode mode) {
  if (mode != SelectionMode::kAdd && mode != SelectionMode::kSubtract) PostDropSelection(view);
}

// An ellipse may reach beyond the image, because clamping its frame would change its curve; it
// gets a largest size instead. A rectangle can be cut at the image's edge without harm.
MarqueeRules RulesFor(const MarqueeSettings& settings, MarqueeOutline outline) {
  if (outline == MarqueeOutline::kEllipse) return {.settings = settings, .maximumSize = kLargestEllipse};
  return {.settings = settings, .clampsToImage = true};
}

}  // namespace

// The view is remembered only when this call did the hiding, so edges that were hidden before stay
// hidden afterwards.
HiddenEdges::HiddenEdges(TImageView& view, SelectionMode mode) {
  if (mode == SelectionMode::kNew && view.SetEdgesShown(false)) view_ = &view;
}

// The view may have gone in the meantime, hence the weak reference and the test. Protect is there
// because an exception that left a destructor would end the program.
HiddenEdges::~HiddenEdges() {
  if (view_) std::ignore = Protect([this] { view_->SetEdgesShown(true); });
}

void PostDropSelection(TImageView& view) {
  if (view.Document().Selection().HasSelection()) PostEvent(NewDropSelectionCommand(view.Document()));
}

TSelectionMarqueeTracker::TSelectionMarqueeTracker(TImageView& view, const TMouseSampleReader& start,
                                                   const SelectionRequest& request,
                                                   const MarqueeSettings& settings, MarqueeOutline outline,
                                                   Squaring squaring)
    : TMarqueeTracker(view, start, RulesFor(settings, outline), outline, squaring),
      request_(request),
      shape_(outline) {}

Tracking TSelectionMarqueeTracker::TrackRelease(const TrackSamples& step) {
  const LongRect rect = MarqueeRect(step);
  if (!HasMoved()) {
    PostClick(View(), request_.mode);
  } else if (shape_ == MarqueeOutline::kEllipse) {
    PostShape(View(), request_, MakeCounted<TEllipseShape>(rect));
  } else if (request_.mode == SelectionMode::kNew && request_.feather == 0) {
    // A new rectangle without feather needs no mask and is posted as bare coordinates. Combining
    // it with the old selection, or feathering it, takes the way through a mask source.
    PostEvent(NewRectSelectionCommand(request_.command, View(), rect));
  } else {
    PostShape(View(), request_, MakeCounted<TRectShape>(ToSubpixel(rect)));
  }
  return Tracking::kEnds;
}

TPolygonTrackerBase::TPolygonTrackerBase(TImageView& view, const TMouseSampleReader& start,
                                         const SelectionRequest& request)
    : TTracker(view, start),
      request_(request),
      shape_(MakeCounted<TTrackedPolygonShape>()),
      feedback_(view),
      heldSinceStart_(request.mode == SelectionMode::kNew ? ModifierState() : start.modifiers) {
  // The first corner. Together with the next point it makes two points, which VertexCount reports
  // as one corner.
  shape_->AddPoint(start.imagePoint);
  shape_->AddPoint(start.imagePoint);  // the end of the rubber band
}

// The band's end becomes the corner, and a copy of it becomes the new band. From A, A a call with
// B gives A, B and then A, B, B. A call with A again leaves A, A, so no corner is doubled.
void TPolygonTrackerBase::AddVertex(LongPoint point) {
  MoveRubberBand(point);
  if (point != LastVertex()) shape_->AddPoint(point);
}

bool TPolygonTrackerBase::RemoveLastVertex() {
  if (VertexCount() == 1) return false;
  // A copy, because ReplacePoints changes the storage it is read from. With A, B and band R, the
  // last two points are replaced by R, which leaves A, R.
  const LongPoint rubberBand = shape_->Points().back();
  shape_->ReplacePoints(2, {&rubberBand, 1});
  return true;
}

// Only the end that differs is changed, and so painted.
void TPolygonTrackerBase::SetVertices(std::vector<LongPoint> vertices, std::span<const LongPoint> marks) {
  const auto countSame = [](std::span<const LongPoint> a, std::span<const LongPoint> b) {
    return static_cast<size_t>(std::ranges::mismatch(a, b).in1 - a.begin());
  };
  // Doubles the last corner to serve as the rubber band, which is why the list must not be empty.
  vertices.push_back(vertices.back());
  // A shape does not part with its first two points.
  if (countSame(vertices, shape_->Points()) < 2) {
    shape_ = MakeCounted<TTrackedPolygonShape>();
    // The overlay still holds the old shape and must be given the new one.
    feedback_.SetToolOutline(shape_);
  }
  // Counted again because the shape may just have been replaced by an empty one. If it holds A, B,
  // C, C and A, B, D, D is wanted, two points are the same, so two are removed and D, D added.
  const size_t same = countSame(vertices, shape_->Points());
  shape_->ReplacePoints(shape_->PointCount() - static_cast<int>(same), std::span(vertices).subspan(same));

  const size_t sameMarks = countSame(marks, shape_->Tail());
  while (shape_->Tail().size() > sameMarks) shape_->RemoveTailPoint(shape_->Tail().back());
  for (const LongPoint mark : marks.subspan(sameMarks)) shape_->AddTailPoint(mark);
}

// A key stays masked for as long as it has been down since the start. With Shift held to add, the
// first steps ignore it; once a sample shows it released, the next press of Shift constrains. This
// relies on being called for the samples in turn.
void TPolygonTrackerBase::IgnoreKeysOfMode(ModifierState& keys) {
  for (const auto key : {&ModifierState::shift, &ModifierState::option, &ModifierState::command}) {
    heldSinceStart_.*key = heldSinceStart_.*key && keys.*key;
    if (heldSinceStart_.*key) keys.*key = false;
  }
}

bool TPolygonTrackerBase::TakesBack(const platform::KeyEvent& key) {
  return key.key == platform::Key::kDelete || key.key == platform::Key::kBackspace;
}

// No selection change is posted, so the old selection remains.
Tracking TPolygonTrackerBase::GiveUpBy(const platform::KeyEvent& key) {
  Application().Beep();
  // The key's repeats must not reach the photo, where they would clear the selection.
  while (platform::IsKeyDown(key.key) && !platform::IsQuitting()) platform::NextTrackerEvent();
  return Tracking::kEnds;
}

// Each call stores the press for the next comparison, so a second call for the same press would
// find it equal to itself and report a double click.
bool TPolygonTrackerBase::IsDoubleClick(const TMouseSampleReader& press) {
  const std::optional<TMouseSampleReader> before = std::exchange(lastPress_, press);
  return before && press.time - before->time <= kDoubleClickTicks &&
         IsWithinHysteresis(before->screenPoint, press.screenPoint);
}

// The first corner is converted to view coordinates anew each time, so the tolerance is a distance
// on screen at any zoom or scroll position. With a single corner the answer is false, or the first
// click would close the outline on itself.
bool TPolygonTrackerBase::ClosesAt(const TMouseSampleReader& sample) const {
  TMouseSampleReader first;
  first.imagePoint = shape_->Points().front();
  first.ToViewPoint(View());
  return VertexCount() > 1 &&
         IsWithinHysteresis(first.localPoint, View().ScreenToLocalPoint(sample.screenPoint));
}

void TPolygonTrackerBase::ShowCloseCursor(const TMouseSampleReader& sample, bool closes) const {
  closes ? SetCursorById(kCursorCloseOutline) : Tools().Current().SetCursor(View(), sample.localPoint);
}

Tracking TPolygonTrackerBase::Finish() {
  if (VertexCount() < 3) {
    PostClick(View(), request_.mode);
  } else {
    // The rubber band has to go before closing, or it would become a corner. Points A, B, C and
    // band R count as three corners and are closed as A, B, C.
    shape_->RemoveLastPoint();
    shape_->Close();
    PostShape(View(), request_, shape_);
  }
  return Tracking::kEnds;
}

void TPolygonTrackerBase::ShowFeedback(const TrackSamples&) {
  feedback_.SetToolOutline(shape_);
}

// A press at the starting point while there is only one corner neither closes the outline nor adds
// a corner, because ClosesAt and AddVertex both allow for it.
Tracking TFreehandLassoTracker::TrackBegin(const TMouseSampleReader& press) {
  const bool isDoubleClick = IsDoubleClick(press);
  const bool isOutside = !View().VisibleRectWithPasteboard().ContainsPoint(press.localPoint);
  if (isDoubleClick || isOutside || ClosesAt(press)) return Finish();
  AddVertex(press.imagePoint);
  return Tracking::kGoesOn;
}

Tracking TFreehandLassoTracker::TrackMove(const TrackSamples& step) {
  AddVertex(step.current.imagePoint);
  return Tracking::kGoesOn;
}

Tracking TFreehandLassoTracker::TrackRelease(const TrackSamples& step) {
  return GoesOnWithButtonUp(step.current) ? Tracking::kGoesOn : Finish();
}

Tracking TFreehandLassoTracker::TrackMoveUp(const TrackSamples& step) {
  // Letting go of Option while the button is up ends a freehand outline at the next move, without
  // another click.
  if (!GoesOnWithButtonUp(step.current)) return Finish();
  MoveRubberBand(step.current.imagePoint);
  ShowCloseCursor(step.current, ClosesAt(step.current));
  return Tracking::kGoesOn;
}

bool TFreehandLassoTracker::GoesOnWithButtonUp(const TMouseSampleReader& sample) const {
  return manner_ == LassoManner::kDotToDot || sample.modifiers.option;
}

void TPolygonLassoTracker::Constrain(TMouseSampleReader& sample) {
  ModifierState& keys = sample.modifiers;
  // Must come before the keys are read, or the Shift that chose adding would also constrain the
  // line. The sample itself is changed, so the tracking methods see the masked keys as well.
  IgnoreKeysOfMode(keys);
  PinToBounds(sample);
  if (keys.option) {
    sample.imagePoint = ToSubpixel(View().Document().GetBounds()).Pin(sample.imagePoint);
  } else if (keys.shift) {
    sample.imagePoint = LastVertex() + ConstrainDelta45(sample.imagePoint - LastVertex());
  }
  // The image point may have been moved above, and the view coordinates have to follow it.
  sample.ToViewPoint(View());
}

// The press only notes whether it is a double click; the corner is set on release, so that it can
// still be dragged into place.
Tracking TPolygonLassoTracker::TrackBegin(const TMouseSampleReader& press) {
  isDoubleClick_ = IsDoubleClick(press);
  return Tracking::kGoesOn;
}

Tracking TPolygonLassoTracker::TrackMove(const TrackSamples& step) {
  step.current.modifiers.option ? AddVertex(step.current.imagePoint)
                                : MoveRubberBand(step.current.imagePoint);
  return Tracking::kGoesOn;
}

Tracking TPolygonLassoTracker::TrackRelease(const TrackSamples& step) {
  if (!HasMoved() && (isDoubleClick_ || ClosesAt(step.current))) return Finish();
  // Without real movement the point of the press is used, so a slight tremor of the hand does not
  // shift the corner. The second click of a double click never gets here and adds nothing.
  AddVertex(HasMoved() ? step.current.imagePoint : step.start.imagePoint);
  return step.current.modifiers.command ? Finish() : Tracking::kGoesOn;
}

Tracking TPolygonLassoTracker::TrackMoveUp(const TrackSamples& step) {
  MoveRubberBand(step.current.imagePoint);
  // Uses the same tests that would make a click end the outline in TrackRelease, so that the
  // cursor announces it.
  ShowCloseCursor(step.current, step.current.modifiers.command || ClosesAt(step.current));
  return Tracking::kGoesOn;
}

// Keys other than Delete and Backspace are passed over. These take back a corner, and when only
// the first is left they end the tracking.
Tracking TPolygonLassoTracker::TrackKey(const platform::KeyEvent& key) {
  return !TakesBack(key) || RemoveLastVertex() ? Tracking::kGoesOn : GiveUpBy(key);
}
