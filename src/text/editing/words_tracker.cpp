/*
 * Follows the mouse while picked words are moved, scaled or turned, and shows each position in the
 * photo itself. Once the drag has really begun, the photo's own list is set aside in `before_`,
 * and each feedback swaps in a list with a version reckoned from `start_`. Release puts the own
 * list back and passes the result to TPickedWords as a step; a tracker that goes without a release
 * only puts the list back. The pick may end during the drag, so it is held weakly and checked
 * before use.
 */
#include "text/editing/words_tracker.h"

#include <memory>
#include <utility>

#include "codes/commands/transform.h"
#include "codes/text.h"
#include "commands/transform/quad_dragging.h"
#include "document/image/image_document.h"
#include "document/image/reduced_copy.h"
#include "document/view/image_view.h"
#include "document/view/stand_in.h"
#include "foundation/geometry/subpixel.h"
#include "framework/application/application_base.h"
#include "platform/frame.h"
#include "platform/transfer/drag_and_drop.h"
#include "text/editing/picked_commands.h"
#include "text/editing/picked_words.h"
#include "text/editing/words_commands.h"
#include "tools/base/tracker.h"
#include "tools/move/transform_mode.h"

namespace {

// A reduced view averages the photo's pixels in every paint, unless it has layers to merge. During a drag
// they do not change, so this does it once.
class TReducedBackdrop final : public TImageStandIn {
public:
  using TImageStandIn::TImageStandIn;

  std::vector<ImagePart> PartsFor(const LongRect& imageRect, int reduction) override {
    const TImageData& image = *View()->Document().ImageData();
    // Averaging needs values that are levels. In an indexed photo they are places in a colour
    // table, and the mean of two places is no mixture of their colours.
    const bool holdsLevels = image.Layout().depth == 8 && image.Layout().mode != ImageMode::kIndexed;
    if (reduction == 1 || !holdsLevels || image.NeedsMerge() || image.AllVisibleLayersTransparent())
      return {};
    // The copy serves until the zoom changes or a part outside its area is asked for.
    if (part_.reduction != reduction || !part_.area.Bounds().ContainsRect(imageRect)) {
      // With a rim, so that scrolling does not ask for another at once.
      const LongRect wanted =
          View()->VisibleImageRect().Union(imageRect).InsetByPoint({-kRim * reduction, -kRim * reduction});
      // The negative inset widens the rectangle: at a reduction of 4 the rim is 800 photo pixels
      // on each side. It is then cut to what the photo has.
      const LongRect area = wanted.Intersect(image.Bounds());
      part_ = {MakeReducedCopy(image, area, {reduction}), reduction, area};
    }
    return {part_};
  }

private:
  static constexpr int32_t kRim = 200;  // on the screen

  ImagePart part_;
};

// The photo itself shows the drag, and gets its own list back before that becomes a command.
class TWordsTracker final : public TWindowDragTracker {
public:
  // `start_` stays the version at the press. Each position is worked out from it and not from the
  // one before, so rounding doesn't add up over a long drag.
  TWordsTracker(TPickedWords& words, BoxHit hit, const platform::MouseEvent& press)
      : TWindowDragTracker(words.View(), press), words_(&words), hit_(hit), start_(words.Item()) {}

  ~TWordsTracker() override { PutBack(); }

private:
  static RealPoint InPixels(const TMouseSampleReader& sample) {
    return ToRealPoint(sample.imagePoint) * (1.0 / kSubpixelsPerPixel);
  }

  // Null once they are no longer picked.
  TPickedWords* Words() const { return words_.Get() == TPickedWords::Running() ? words_.Get() : nullptr; }

  // On a handle Shift has other meanings than straight lines.
  void TrackConstrain(TrackSamples& step) override {
    hit_.kind == BoxHit::kInside ? TWindowDragTracker::TrackConstrain(step) : Constrain(step.current);
  }

  Tracking HysteresisPassed(const TrackSamples&) override {
    // From here on `before_` also tells that a drag is under way. A mere click never sets it, so
    // its release makes no step.
    before_ = View().Document().Properties().paths;
    backdrop_.emplace(View());
    return Tracking::kGoesOn;
  }

  // Beyond the frame, other programs are offered the characters.
  Tracking TrackMove(const TrackSamples& step) override {
    const bool leaves = hit_.kind == BoxHit::kInside && platform::IsButtonStillDown() &&
                        !Application().Frame().Bounds().ContainsPoint(step.current.screenPoint);
    if (!leaves) return Tracking::kGoesOn;
    // The characters are offered while the button is still down. If the drag comes back, the words
    // go on following the mouse; any other outcome ends the tracker without a step.
    const platform::DragOutcome outcome =
        platform::DragToOtherPrograms({platform::OfferText(TextForOtherPrograms(start_->Fields()))});
    return outcome == platform::DragOutcome::kReturned ? Tracking::kGoesOn : Tracking::kEnds;
  }

  void ShowFeedback(const TrackSamples& step) override {
    if (!Words() || !before_) return;
    TPathListRef shown = SharePathList(PathsWithVersion(View().Document(), Dragged(step)));
    // What `shown` holds after the exchange can be dropped, since the photo's own list is safe in
    // `before_`.
    ExchangePaths(View().Document(), shown);
  }

  Tracking TrackRelease(const TrackSamples& step) override {
    if (!Words() || !before_) return Tracking::kEnds;
    const TextItemRef dragged = Dragged(step);
    // The step must start from the list before the drag, or its Undo would lead back to the last
    // feedback.
    PutBack();
    Words()->Step(hit_.kind == BoxHit::kInside ? kCmdMoveWords : kCmdReshape, dragged);
    return Tracking::kEnds;
  }

  void PutBack() {
    // Emptying `before_` first makes a second call harmless, as when the destructor follows a
    // release. If the view is gone, there is no photo to restore.
    if (TPathListRef own = std::exchange(before_, nullptr); own && ViewIfAny())
      ExchangePaths(View().Document(), own);
  }

  TextItemRef Dragged(const TrackSamples& step) const {
    const Fixed resolution = View().Document().Resolution();
    const RealPoint from = InPixels(step.start);
    const RealPoint to = InPixels(step.current);
    if (hit_.kind == BoxHit::kInside) return start_->MovedBy(to - from, resolution);
    const ModifierState& keys = step.current.modifiers;
    const RealQuad corners = Reshaped(start_->Corners(resolution), from, to, {keys.shift, keys.option});
    // Corners that would become too large are refused, and the words show the version last picked
    // or stepped to. This uses Words() without a check, so callers must have made sure that it
    // isn't null.
    return IsQuadTooLarge(corners) ? Words()->Item() : start_->WithCorners(corners, resolution);
  }

  RealQuad Reshaped(const RealQuad& corners, RealPoint from, RealPoint to, QuadDragRules rules) const {
    if (hit_.kind == BoxHit::kRotation) return TurnBetween(corners, from, to, rules);
    if (hit_.kind == BoxHit::kEdge) return ScaleFromEdge(corners, hit_.index, to - from, rules);
    // In this style corners keep the proportions by themselves, and Shift sets them free;
    // otherwise it is the other way round. Edges and turning take Shift as it is.
    if (Words()->Style().action == TransformStyle::kScaleInProportion) rules.constrained = !rules.constrained;
    return ScaleFromCorner(corners, hit_.index, to - from, rules);
  }

  TWeakRef<TPickedWords> words_;
  BoxHit hit_;
  TextItemRef start_;
  TPathListRef before_;  // while the photo shows another
  std::optional<TReducedBackdrop> backdrop_;
};

}  // namespace

// The tracker is handed over as an event that owns it, so the caller keeps nothing.
void StartWordsTracker(TPickedWords& words, BoxHit hit, const platform::MouseEvent& press) {
  PostEvent(std::make_unique<TWordsTracker>(words, hit, press));
}
