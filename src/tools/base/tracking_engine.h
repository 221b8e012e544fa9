#pragma once

#include <memory>

#include "core/signal.h"
#include "tools/base/tracker.h"

// The loop that calls a tracker's hooks. It owns the tracker.
class TTrackingEngine {
public:
  explicit TTrackingEngine(std::unique_ptr<TTracker> tracker) : tracker_(std::move(tracker)) {}

  void TrackMouse();

private:
  bool IsTracking() const;
  TImageView& View() const { return tracker_->View(); }
  // Acts on what a hook has answered and done; true while there is still a tracker.
  bool Follow(Tracking answer);

  void Run();
  platform::InputEvent NextInput();
  void Press(const TMouseSampleReader& sample);
  void HandleMouse(const platform::MouseEvent& event);
  void HandleKey(const platform::KeyEvent& key);
  void HandleWheel(const platform::WheelEvent& wheel);
  void ViewZoomed();

  TMouseSampleReader ReadSample(const platform::MouseEvent& event) const;
  void Move(const TMouseSampleReader& sample);
  void Release();
  void AutoScroll();
  void GiveFeedback();

  std::unique_ptr<TTracker> tracker_;
  TrackSamples step_;
  LongPoint anchor_;  // of the latest press, on the screen
  bool isButtonDown_ = true;
  bool isFirstPress_ = true;
  bool feedbackIsStale_ = true;
  platform::Ticks lastScroll_ = 0;
};
