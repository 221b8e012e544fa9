/*
 * Turns a drag on the transform box into new corners for the running mode. The base class keeps
 * the corners from the start of the drag, and records a single step for Undo at the release. One
 * tracker built on it serves the handles, the other the inside of the box. Both compute from the
 * starting corners and the whole way of the pointer, so errors of rounding don't add up from step
 * to step. A drag of the inside can also end as a copy in another photo, as an exchange of places
 * or as a plain click.
 */
#include "tools/move/quad_tracker.h"

#include <cmath>
#include <optional>

#include "codes/commands/transform.h"
#include "codes/tools/move.h"
#include "commands/layers/placeholder.h"
#include "commands/transform/quad_dragging.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/geometry/subpixel.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"
#include "framework/windows/window_list.h"
#include "graphics/drawing/pictures.h"
#include "tools/base/tracker.h"
#include "tools/move/photo_drop.h"
#include "tools/move/transform_mode.h"

namespace {

// Unless it ends by a release, the box gets its corners back.
class TQuadTracker : public TWindowDragTracker {
public:
  TQuadTracker(TTransformMode& mode, const platform::MouseEvent& press)
      : TWindowDragTracker(mode.View(), press), start_(mode.Box().Corners()), mode_(&mode) {}

  ~TQuadTracker() override {
    if (Mode() && !isReleased_) Mode()->ShowCorners(start_);
  }

protected:
  // Null once it has ended.
  TTransformMode* Mode() const { return mode_.Get() == TTransformMode::Running() ? mode_.Get() : nullptr; }
  virtual void Show(TTransformMode& mode, const TrackSamples& step) = 0;

  void ShowFeedback(const TrackSamples& step) override {
    // A click changes no corners, so RecordStep finds nothing to record at its release.
    if (Mode() && HasMoved()) Show(*Mode(), step);
  }

  Tracking TrackRelease(const TrackSamples& step) override {
    ShowFeedback(step);
    // From here on the destructor leaves the new corners alone.
    isReleased_ = true;
    if (Mode()) Mode()->RecordStep(start_);
    return Tracking::kEnds;
  }

  // A copy, because the corners of the box change with each step.
  const RealQuad start_;

private:
  // Weak, since the mode can end during the drag, for instance when a palette changes the
  // document.
  TWeakRef<TTransformMode> mode_;
  bool isReleased_ = false;
};

class THandleTracker : public TQuadTracker {
public:
  THandleTracker(TTransformMode& mode, BoxHit hit, const platform::MouseEvent& press)
      : TQuadTracker(mode, press), hit_(hit) {}

private:
  // Keeps the fraction, so that handles can be dragged by less than a pixel.
  static RealPoint InPixels(const TMouseSampleReader& sample) {
    return ToRealPoint(sample.imagePoint) * (1.0 / kSubpixelsPerPixel);
  }

  // Shift has other meanings here than straight lines.
  void TrackConstrain(TrackSamples& step) override { Constrain(step.current); }

  // The axis for the perspective is settled here, so a later bend in the drag doesn't switch it. A
  // way of 3 down and 5 to the left is horizontal, and so is a tie.
  Tracking HysteresisPassed(const TrackSamples& step) override {
    const LongPoint delta = step.current.imagePoint - step.start.imagePoint;
    mainAxis_ = std::abs(delta.h) >= std::abs(delta.v) ? Orientation::kHorizontal : Orientation::kVertical;
    return Tracking::kGoesOn;
  }

  void Show(TTransformMode& mode, const TrackSamples& step) override {
    const ModifierState& keys = step.current.modifiers;
    const TransformStyle::Action action = mode.Style().action;
    mode.ShowCorners(
        ComputeCorners(action, InPixels(step.start), InPixels(step.current), {keys.shift, keys.option}));

    const bool skews = hit_.kind == BoxHit::kEdge && action == TransformStyle::kDistort && keys.shift;
    // The angle comes from the edge as it was at the start, so the cursor holds still while the
    // edge slants. The index is added to kCursorSkew, so the skew cursors need consecutive
    // numbers.
    SetCursorById(skews ? kCursorSkew + ScaleCursorIndex(start_[CornerAfter(hit_.index)] - start_[hit_.index])
                        : CursorForHit(mode, hit_));
  }

  // Rotation comes first because it is the same for every action. Edges are scaled in all styles
  // but kDistort, and what is left is a corner.
  RealQuad ComputeCorners(TransformStyle::Action action, RealPoint from, RealPoint to,
                          QuadDragRules rules) const {
    const RealPoint delta = to - from;
    if (hit_.kind == BoxHit::kRotation) return TurnBetween(start_, from, to, rules);
    if (hit_.kind == BoxHit::kEdge) {
      return (action == TransformStyle::kDistort ? MoveEdge : ScaleFromEdge)(start_, hit_.index, delta,
                                                                             rules);
    }
    if (action == TransformStyle::kDistort) return DistortCorner(start_, hit_.index, delta);
    if (action == TransformStyle::kPerspective) return DragPerspective(start_, hit_.index, delta, mainAxis_);
    // Turns the meaning of Shift round: without the key the proportions are kept, with it they are
    // free. Under kScale it is the other way about.
    if (action == TransformStyle::kScaleInProportion) rules.constrained = !rules.constrained;
    return ScaleFromCorner(start_, hit_.index, delta, rules);
  }

  BoxHit hit_;
  Orientation mainAxis_ = Orientation::kHorizontal;
};

class TMoveQuadTracker : public TQuadTracker {
public:
  // The base is built first, so start_ is ready when drop_ takes its bounds from it.
  TMoveQuadTracker(TTransformMode& mode, const platform::MouseEvent& press)
      : TQuadTracker(mode, press),
        drop_(mode.View(), QuadBounds(RoundQuad(start_)), TMouseSampleReader::FromEvent(mode.View(), press)) {
  }

private:
  void Constrain(TMouseSampleReader& sample) override {
    PinToBounds(sample);
    sample.SnapToPixel(View());
  }

  Tracking TrackMove(const TrackSamples& step) override {
    const LongPoint pointer = step.current.screenPoint;
    // If the hook has taken the drag over, no release follows here, and the destructor puts the
    // corners back.
    if (!WindowAt(pointer) && GetFeatures().Shared<DragHooks>().dragOut(View(), pointer))
      return Tracking::kEnds;
    drop_.Follow(step.current);
    // The source must not scroll while the pointer is over another photo.
    autoscrolls = !drop_.IsAway();
    return Tracking::kGoesOn;
  }

  void Show(TTransformMode& mode, const TrackSamples& step) override {
    const LongPoint offset = step.current.GetImagePixel() - step.start.GetImagePixel();
    // Over another photo the box waits at its start, since the drag then means a copy and not a
    // move.
    mode.ShowCorners(drop_.IsAway() ? start_ : MovedQuad(start_, ToRealPoint(offset)));
    SetCursorById(drop_.CanDrop() ? kCursorDropCopy : kCursorMove);
  }

  Tracking TrackRelease(const TrackSamples& step) override {
    TQuadTracker::TrackRelease(step);
    if (Mode() && drop_.CanDrop()) {
      // The copy has the shape that was seen.
      Mode()->Accept();
      // Accept only posts the transform. It has to be carried out before Drop copies from the
      // source, and the view is asked for again because it may not outlast the commands.
      Application().PerformQueuedCommands();
      if (ViewIfAny()) drop_.Drop();
    } else if (Mode() && !HasMoved()) {
      TellOfClick();
    } else if (Mode() && !drop_.IsAway()) {
      ExchangePlaces(step.start.GetImagePixel(), step.current.GetImagePixel());
    }
    return Tracking::kEnds;
  }

  // Only a layer whose place is still empty answers to a click.
  void TellOfClick() {
    const TImageDocument& document = View().Document();
    const LayerRef& layer = Mode()->Layer();
    if (!layer || !layer->HasPlacementRect() || HoldsPhoto(*layer, document)) return;
    if (const std::optional<int> index = document.ImageData()->FindLayerIndex(*layer))
      GetFeatures().Shared<PlaceSignals>().emptyPlaceClicked.Emit(View(), *index);
  }

  void ExchangePlaces(LongPoint from, LongPoint to) {
    const std::optional<int> place = PlaceToExchangeWith(View(), from, to);
    if (!place) return;
    // Accepting would also post the move of the layer. The exchange replaces it.
    Mode()->Cancel();
    PostEvent(NewExchangePlacesCommand(kCmdMove, View(), *place));
  }

  PhotoDrop drop_;
};

}  // namespace

void StartQuadTracker(TTransformMode& mode, BoxHit hit, const platform::MouseEvent& press) {
  if (hit.kind == BoxHit::kInside) return PostEvent(std::make_unique<TMoveQuadTracker>(mode, press));
  PostEvent(std::make_unique<THandleTracker>(mode, hit, press));
}

// The styles that distort have no handle for rotation, so their one cursor stands for corners and
// edges.
CursorNumber CursorForHit(TTransformMode& mode, BoxHit hit) {
  if (hit.kind == BoxHit::kInside) return kCursorMoveSelection;
  const TransformStyle::Action action = mode.Style().action;
  const bool distorts = action == TransformStyle::kDistort || action == TransformStyle::kPerspective;
  return distorts ? kCursorDistort : mode.Box().CursorFor(hit);
}
