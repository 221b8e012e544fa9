/*
 * Supplies what trackers share: the view, the limits for the mouse and the constraining of
 * samples. Dispatch hands the tracker to a TTrackingEngine, which calls the hooks until tracking
 * ends. When a sample's image point is changed here, its view point is recomputed, so that the two
 * agree.
 */
#include "tools/base/tracker.h"

#include <cstdlib>
#include <utility>

#include "codes/tools/base.h"
#include "document/image/image_document.h"
#include "document/info/info_updates.h"
#include "document/view/image_view.h"
#include "foundation/geometry/subpixel.h"
#include "tools/base/tracking_engine.h"

namespace {

// An image 100 high and 200 wide at the origin gives -1600 to 1600 down and -3200 to 3200 across,
// before the change to subpixels.
LongRect FarAround(const LongRect& image) {
  constexpr int32_t kSizes = 16;
  const LongPoint reach = {kSizes * image.Height(), kSizes * image.Width()};
  return ToSubpixel(LongRect::FromPoints(image.TopLeft() - reach, image.TopLeft() + reach));
}

}  // namespace

TTracker::TTracker(TImageView& view, const TMouseSampleReader& start)
    : TCommand(kCmdTrackTool, &view.Document(), kChangesNothing),
      pinBounds(FarAround(view.Document().GetBounds())),
      view_(&view),
      start_(start) {}

TTracker::TTracker(TImageView& view, const platform::MouseEvent& press)
    : TTracker(view, TMouseSampleReader::FromEvent(view, press)) {}

TTracker::~TTracker() = default;

void TTracker::Dispatch(std::unique_ptr<TEvent> self) {
  // The engine lives for this statement only and takes the tracker with it, so no member may be
  // touched afterwards.
  TTrackingEngine(std::unique_ptr<TTracker>(static_cast<TTracker*>(self.release()))).TrackMouse();
}

TImageView& TTracker::View() const {
  if (!view_) FailProgramError();
  return *view_;
}

TImageView* TTracker::ViewIfAny() const {
  return view_.Get();
}

bool TTracker::IsWithinHysteresis(LongPoint a, LongPoint b) const {
  // Both axes must stay below the limit: with 4, a move by 3 is still within, one by 4 is not.
  return std::abs(a.v - b.v) < hysteresis && std::abs(a.h - b.h) < hysteresis;
}

void TTracker::PinToBounds(TMouseSampleReader& sample) const {
  const LongPoint pinned = pinBounds.Pin(sample.imagePoint);
  if (std::exchange(sample.imagePoint, pinned) != pinned) sample.ToViewPoint(View());
}

void TTracker::ShowInfo(const TrackSamples& step) {
  UpdateInfoForPoint(View(), step.current.localPoint);
}

void TWindowDragTracker::TrackConstrain(TrackSamples& step) {
  // Replaces the base's call of Constrain, so in a derived class an override of Constrain alone
  // affects only presses.
  PinToBounds(step.current);
  if (!step.current.modifiers.shift) return;
  const LongPoint start = step.start.imagePoint;
  step.current.imagePoint = start + ConstrainDelta45(step.current.imagePoint - start);
  step.current.ToViewPoint(View());
}
