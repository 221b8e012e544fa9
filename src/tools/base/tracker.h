#pragma once

#include <memory>
#include <optional>

#include "codes/types.h"
#include "core/weak_ref.h"
#include "framework/events/command.h"
#include "tools/base/mouse_sample.h"

class TImageView;

// One step of a tracker.
struct TrackSamples {
  TMouseSampleReader start;  // of the latest press
  TMouseSampleReader previous;
  TMouseSampleReader current;
  bool changed = false;  // the place in the image, after constraining
};

enum class Tracking { kGoesOn, kEnds };

// Follows the mouse in an image view. A tool posts one from MouseDown (PostEvent), and it posts the command
// that does the work, as a rule from TrackRelease. The loop scrolls, lets the wheel work, and paints after
// each step.
//
// Feedback is an overlay (document/view/image_overlay.h, contour_overlay.h) that is a member: ShowFeedback
// brings it up to date, and it goes with the tracker. Escape, a failure or the end of the view destroy the
// tracker without a TrackRelease, so whatever must be put back in every case is put back by the destructor.
class TTracker : public TCommand {
public:
  static constexpr int32_t kHysteresis = 4;

  TTracker(TImageView& view, const TMouseSampleReader& start);
  TTracker(TImageView& view, const platform::MouseEvent& press);
  ~TTracker() override;

  void Dispatch(std::unique_ptr<TEvent> self) override;

protected:
  // It is there in every hook. A destructor asks ViewIfAny.
  TImageView& View() const;
  TImageView* ViewIfAny() const;
  // Whether the mouse has passed the hysteresis since the latest press.
  bool HasMoved() const { return moved_; }
  bool IsWithinHysteresis(LongPoint a, LongPoint b) const;
  void PinToBounds(TMouseSampleReader& sample) const;

  // Each may change the sample before the other hooks see it.
  virtual void Constrain(TMouseSampleReader& sample) { PinToBounds(sample); }
  virtual void TrackConstrain(TrackSamples& step) { Constrain(step.current); }

  // At every press.
  virtual Tracking TrackBegin(const TMouseSampleReader&) { return Tracking::kGoesOn; }
  virtual Tracking HysteresisPassed(const TrackSamples&) { return Tracking::kGoesOn; }
  // From then on: for every position, that of the release too, and every tick while the mouse rests.
  virtual Tracking TrackMove(const TrackSamples&) { return Tracking::kGoesOn; }
  // One that goes on gets TrackMoveUp until the next press.
  virtual Tracking TrackRelease(const TrackSamples&) { return Tracking::kEnds; }
  virtual Tracking TrackMoveUp(const TrackSamples&) { return Tracking::kGoesOn; }
  // Any key but Escape has gone down, or repeats.
  virtual Tracking TrackKey(const platform::KeyEvent&) { return Tracking::kGoesOn; }
  // These two end it. The user has turned to another program with the button up; or has pressed Escape.
  virtual void TrackCancel(const TrackSamples&) {}
  virtual void TrackEscape() {}

  // After the last waiting position: if the place, the keys or the view have changed, and if not.
  virtual void ShowFeedback(const TrackSamples&) {}
  virtual void StillFeedback(const TrackSamples&) {}
  // Follows ShowFeedback, for the Info palette (document/info/info_updates.h). The default tells the
  // position.
  virtual void ShowInfo(const TrackSamples& step);

  // For the constructor.
  int32_t hysteresis = kHysteresis;  // on the screen
  LongRect pinBounds;                // in subpixels; at first far around the image
  bool autoscrolls = true;
  std::optional<ListItem> failureMessage;

private:
  friend class TTrackingEngine;

  TWeakRef<TImageView> view_;
  TMouseSampleReader start_;
  bool moved_ = false;
};

// For dragging things: with Shift they move in straight lines and diagonals.
class TWindowDragTracker : public TTracker {
public:
  using TTracker::TTracker;

protected:
  void TrackConstrain(TrackSamples& step) override;
};
