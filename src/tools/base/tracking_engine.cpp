/*
 * Runs the loop that turns mouse, key and wheel input into calls of a tracker's hooks. Run takes
 * one input at a time and hands it to a handler, which updates step_ and calls the hooks. Hooks
 * and waiting can end the tracker or close the window, so IsTracking must be asked again before
 * the tracker or view is used. Feedback is drawn only once the waiting mouse moves are used up.
 */
#include "tools/base/tracking_engine.h"

#include <optional>
#include <utility>

#include "document/view/image_view.h"
#include "framework/views/scroller.h"
#include "framework/windows/window.h"
#include "platform/desktop.h"

using platform::InputKind;
using platform::KeyEvent;
using platform::MouseEvent;

namespace {

// Stands in for an event when none has come, which keeps the hooks ticking while the mouse rests.
MouseEvent RestingMouse() {
  return {.screenPoint = platform::PointerPosition(),
          .modifiers = platform::CurrentModifiers(),
          .when = platform::TickCount(),
          .pen = platform::CurrentPen()};
}

}  // namespace

void TTrackingEngine::TrackMouse() {
  // The view or its window may have gone between the posting of the tracker and its dispatch.
  if (!IsTracking()) return;
  const Connection zooming = View().zoomChanged.Connect([this] { ViewZoomed(); });
  const auto run = [this] { Run(); };
  tracker_->failureMessage ? WithFailureMessage(*tracker_->failureMessage, run) : run();
}

bool TTrackingEngine::IsTracking() const {
  const TWindow* window = tracker_ && tracker_->view_ ? tracker_->view_->GetWindow() : nullptr;
  return window && !window->IsClosed();
}

bool TTrackingEngine::Follow(Tracking answer) {
  if (answer == Tracking::kEnds) tracker_.reset();
  // A hook that answers kGoesOn may still have closed the window, so the state is asked, not the
  // answer.
  return IsTracking();
}

void TTrackingEngine::Run() {
  Press(tracker_->start_);
  while (IsTracking()) {
    const platform::InputEvent input = NextInput();
    // The view may have closed while the loop waited for input.
    if (!IsTracking()) break;
    if (const auto* key = std::get_if<KeyEvent>(&input)) {
      HandleKey(*key);
    } else if (const auto* wheel = std::get_if<platform::WheelEvent>(&input)) {
      HandleWheel(*wheel);
    } else if (!isButtonDown_ && !platform::IsProgramActive()) {
      tracker_->TrackCancel(step_);
      tracker_.reset();
    } else {
      HandleMouse(std::get<MouseEvent>(input));
    }
  }
}

platform::InputEvent TTrackingEngine::NextInput() {
  if (!isFirstPress_) {
    const std::optional<platform::InputEvent> input = platform::NextTrackerEvent();
    return input ? *input : RestingMouse();
  }
  // What is typed after the release is not the drag's.
  const auto first = platform::PeekInput({InputKind::kKeyDown, InputKind::kWheel, InputKind::kMouseUp});
  // If the release comes first in the queue, keys behind it stay there, and NextDragEvent below
  // delivers the mouse.
  if (first && !std::holds_alternative<MouseEvent>(*first)) {
    return platform::TakeInput({InputKind::kKeyDown, InputKind::kWheel}).value();
  }
  return platform::NextDragEvent();
}

void TTrackingEngine::Press(const TMouseSampleReader& sample) {
  isButtonDown_ = true;
  feedbackIsStale_ = true;
  // Taken before constraining, since the hysteresis measures the movement of the hand.
  anchor_ = sample.screenPoint;
  step_ = {sample, sample, sample};
  tracker_->moved_ = false;
  tracker_->Constrain(step_.start);
  // All three samples start at the constrained place, so the first move is compared with that and
  // not with the raw press.
  step_.previous = step_.current = step_.start;
  if (Follow(tracker_->TrackBegin(step_.start))) View().UpdateNow();
}

void TTrackingEngine::HandleMouse(const MouseEvent& event) {
  using Action = MouseEvent::Action;
  const bool isLeft = event.button == platform::MouseButton::kLeft;
  if (event.action == Action::kDown && isLeft) return Press(TMouseSampleReader::FromEvent(View(), event));

  const TMouseSampleReader sample = ReadSample(event);
  // A release is a move first, so that TrackRelease gets its final position.
  Move(sample);
  if (!IsTracking()) return;
  // The first press ends with the release of whichever button; later ones end only with the left.
  if (event.action == Action::kUp && isButtonDown_ && (isLeft || isFirstPress_)) {
    Release();
  } else if (sample.atEnd) {
    GiveFeedback();
  }
}

void TTrackingEngine::HandleKey(const KeyEvent& key) {
  if (key.action == KeyEvent::Action::kUp) return;
  if (key.key == platform::Key::kEscape) {
    tracker_->TrackEscape();
    tracker_.reset();
  } else {
    feedbackIsStale_ = true;
    Follow(tracker_->TrackKey(key));
  }
}

void TTrackingEngine::HandleWheel(const platform::WheelEvent& wheel) {
  feedbackIsStale_ = true;
  // Offers the wheel to the image view and then outwards to each enclosing view, until one takes
  // it.
  for (TView* view = &View(); view; view = view->SuperView()) {
    if (view->DoWheel(view->ScreenToLocalPoint(wheel.screenPoint), wheel)) break;
  }
}

void TTrackingEngine::ViewZoomed() {
  if (!IsTracking()) return;
  // The places in the image stay; only their positions in the view are worked out anew.
  for (TMouseSampleReader* sample : {&step_.start, &step_.previous, &step_.current})
    sample->ToViewPoint(View());
  feedbackIsStale_ = true;
}

TMouseSampleReader TTrackingEngine::ReadSample(const MouseEvent& event) const {
  TMouseSampleReader sample = TMouseSampleReader::FromEvent(View(), event);
  if (event.action == MouseEvent::Action::kUp) {
    sample.pressure = step_.current.pressure;  // a lifted pen has none
    return sample;
  }
  // More moves in the queue mean that this one is not the last, so scrolling and painting can
  // wait.
  sample.atEnd = !platform::PeekInput({InputKind::kMouseMove});
  return sample;
}

void TTrackingEngine::Move(const TMouseSampleReader& sample) {
  step_.current = sample;
  step_.changed = false;
  if (isButtonDown_ && !tracker_->moved_) {
    // Until the limit is passed, neither TrackConstrain nor TrackMove is called.
    if (tracker_->IsWithinHysteresis(anchor_, sample.screenPoint)) return;
    tracker_->moved_ = true;
    feedbackIsStale_ = true;
    // HysteresisPassed sees the sample as it was read, before TrackConstrain.
    if (!Follow(tracker_->HysteresisPassed(step_))) return;
  }
  // Must come before constraining, because scrolling recomputes the current point.
  if (tracker_->autoscrolls && sample.atEnd) AutoScroll();

  tracker_->TrackConstrain(step_);
  step_.changed = step_.current.imagePoint != step_.previous.imagePoint;
  if (step_.changed || step_.current.modifiers != step_.previous.modifiers) feedbackIsStale_ = true;
  Follow(isButtonDown_ ? tracker_->TrackMove(step_) : tracker_->TrackMoveUp(step_));
  step_.previous = step_.current;
}

void TTrackingEngine::Release() {
  isButtonDown_ = false;
  isFirstPress_ = false;
  feedbackIsStale_ = true;
  // A click that never left the hysteresis has skipped TrackConstrain in Move, so it is made up
  // for here.
  if (!tracker_->moved_) tracker_->TrackConstrain(step_);
  if (!Follow(tracker_->TrackRelease(step_))) return;
  step_.previous = step_.current;
  GiveFeedback();
}

// One step for every other tick, however often the mouse reports.
void TTrackingEngine::AutoScroll() {
  TScroller* scroller = View().GetScroller();
  const platform::Ticks now = platform::TickCount();
  // After a scroll at tick 100, tick 101 is skipped and 102 may scroll again.
  if (!scroller || now - lastScroll_ < 2) return;
  const LongPoint distance =
      scroller->AutoScrollDelta(scroller->ScreenToLocalPoint(step_.current.screenPoint));
  if (distance == LongPoint{}) return;

  lastScroll_ = now;
  scroller->ScrollBy(distance);
  // The pointer rests on the screen while the image moves beneath it, so the local and image
  // points are read anew from the screen point.
  step_.current.localPoint = View().ScreenToLocalPoint(step_.current.screenPoint);
  step_.current.UpdateSubpixelPoint(View());
  feedbackIsStale_ = true;
}

void TTrackingEngine::GiveFeedback() {
  // Cleared before the hook runs, so that a change made during ShowFeedback counts for the next
  // round.
  const bool isStale = std::exchange(feedbackIsStale_, false);
  isStale ? tracker_->ShowFeedback(step_) : tracker_->StillFeedback(step_);
  if (isStale && IsTracking()) tracker_->ShowInfo(step_);
  if (IsTracking()) View().UpdateNow();
}
