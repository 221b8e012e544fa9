/*
 * Follows the mouse while a crop frame is drawn or adjusted. Both entry points post a tracker as
 * an event. One drags out a marquee and begins a crop mode from it on release; the other changes
 * the frame of a running mode and puts it back if the drag is broken off.
 */
#include "tools/crop/crop_trackers.h"

#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/geometry/subpixel.h"
#include "tools/selection/marquee_tracker.h"

namespace {

class TNewCropFrameTracker final : public TMarqueeTracker {
public:
  TNewCropFrameTracker(TImageView& view, const TMouseSampleReader& start, const CropOptions& options)
      : TMarqueeTracker(view, start, Rules(options.CropRatio(ImageSize::Of(view.Document())))),
        options_(options) {}

private:
  static MarqueeRules Rules(double ratio) {
    // A ratio of 0 means that the frame is free, so it must not be passed on as a fixed one.
    return {.clampsToImage = true, .fixedRatio = ratio != 0 ? std::optional(ratio) : std::nullopt};
  }

  Tracking TrackRelease(const TrackSamples& step) override {
    // A plain click leaves an empty rectangle and begins no frame.
    if (const LongRect rect = MarqueeRect(step); !rect.IsEmpty()) TCropMode::Begin(View(), rect, options_);
    return Tracking::kEnds;
  }

  // A reference, not a copy: the options must outlive the tracker.
  const CropOptions& options_;
};

// Unless it ends by a release, the frame goes back to where it was.
class TCropTracker final : public TTracker {
public:
  TCropTracker(TCropMode& mode, BoxHit hit, const platform::MouseEvent& press)
      : TTracker(mode.View(), press), mode_(&mode), hit_(hit), before_(mode.Frame()) {}

  ~TCropTracker() override {
    // The mode may have ended during the drag, and then there is no frame to restore.
    if (Mode() && !isReleased_) Mode()->SetFrame(before_);
  }

private:
  static RealPoint InPixels(const TMouseSampleReader& sample) {
    return ToRealPoint(sample.imagePoint) * (1.0 / kSubpixelsPerPixel);
  }

  // Null once it has ended.
  TCropMode* Mode() const { return mode_.Get() == TCropMode::Running() ? mode_.Get() : nullptr; }

  // Works from the frame at the press, not the last one shown, so rounding does not add up over a
  // drag. The order decides: a rotation hit turns whatever the keys, Command moves even from a
  // handle, and Option turns only if the mode allows it.
  CropFrame ApplyDelta(const TCropMode& mode, const TrackSamples& step) const {
    const RealPoint from = InPixels(step.start), to = InPixels(step.current);
    const ModifierState& keys = step.current.modifiers;
    if (hit_.kind == BoxHit::kRotation) return before_.Turned(from, to);
    if (hit_.kind == BoxHit::kInside || keys.command) return before_.Moved(to - from);
    if (keys.option && mode.CanTurn()) return before_.Turned(from, to);
    return mode.Resized(before_, hit_.index, to - from);
  }

  void ShowFeedback(const TrackSamples& step) override {
    if (Mode() && HasMoved()) Mode()->SetFrame(ApplyDelta(*Mode(), step));
  }

  Tracking TrackRelease(const TrackSamples& step) override {
    ShowFeedback(step);
    // Set before Accept, so that the destructor leaves the frame as it is.
    isReleased_ = true;
    // A click inside the frame without a drag accepts the crop. The mode is asked for again in
    // case it has ended.
    if (Mode() && hit_.kind == BoxHit::kInside && !HasMoved()) Mode()->Accept();
    return Tracking::kEnds;
  }

  TWeakRef<TCropMode> mode_;
  BoxHit hit_;
  CropFrame before_;
  bool isReleased_ = false;
};

}  // namespace

void StartNewCropFrame(TImageView& view, const platform::MouseEvent& press, const CropOptions& options) {
  PostEvent(
      std::make_unique<TNewCropFrameTracker>(view, TMouseSampleReader::FromEvent(view, press), options));
}

void StartCropTracker(TCropMode& mode, BoxHit hit, const platform::MouseEvent& press) {
  PostEvent(std::make_unique<TCropTracker>(mode, hit, press));
}
