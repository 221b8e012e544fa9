#include "framework/views/track_command.h"

#include <optional>
#include <utility>

#include "framework/views/view.h"
#include "platform/input.h"

TTrackCommand::TTrackCommand(CommandNumber number, TView& view, LongPoint start, const CommandTraits& traits)
    : TCommand(number, view.GetContext(), traits), view_(&view), start_(start) {}

void TTrackCommand::Dispatch(std::unique_ptr<TEvent> self) {
  if (TrackMouse()) TCommand::Dispatch(std::move(self));
}

bool TTrackCommand::TrackMouse() {
  TrackStep step{.anchor = start_, .previous = start_, .next = start_};
  std::optional<TrackStep> shown;
  LongPoint mouse = start_;

  while (FocusView()) {
    if (step.moved || tracksWithoutMotion || step.phase == TrackPhase::kRelease) {
      step.previous = std::exchange(step.next, mouse);
      TrackConstrain(step);
      if (shown) TrackFeedback(*shown);
      TrackHook(step);
      if (step.phase == TrackPhase::kRelease) return true;

      // What the hook has invalidated is painted while the feedback is off the screen.
      if (view_) view_->UpdateNow();
      if (!FocusView()) break;
      TrackFeedback(step);
      shown = step;
    }

    const platform::MouseEvent event = platform::NextDragEvent();
    const LongPoint point = view_->ScreenToLocalPoint(event.screenPoint);
    step.phase = event.action == platform::MouseEvent::Action::kUp ? TrackPhase::kRelease : TrackPhase::kMove;
    step.moved = point != std::exchange(mouse, point);
  }
  return false;
}

bool TTrackCommand::FocusView() {
  return view_ && view_->Focus();
}

void TTrackCommand::TrackConstrain(TrackStep& step) {
  view_->DoTrackConstrain(step);
}

void TTrackCommand::TrackFeedback(const TrackStep& step) {
  view_->DoTrackFeedback(step);
}

void TTrackCommand::TrackHook(const TrackStep& step) {
  view_->TrackMousePhase(step);
}
