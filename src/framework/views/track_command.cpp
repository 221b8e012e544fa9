/*
 * Runs a drag as a loop of its own while the command is being dispatched. A step is constrained,
 * the old feedback erased, the hook called and the new feedback drawn; then the next event is
 * fetched. Only a release lets the command go on to be performed.
 */
#include "framework/views/track_command.h"

#include <optional>
#include <utility>

#include "framework/views/view.h"
#include "graphics/ports/port.h"
#include "platform/input.h"

TTrackCommand::TTrackCommand(CommandNumber number, TView& view, LongPoint start, const CommandTraits& traits)
    : TCommand(number, view.GetContext(), traits), view_(&view), start_(start) {}

void TTrackCommand::Dispatch(std::unique_ptr<TEvent> self) {
  // Otherwise `self` is destroyed on return, and the command with it.
  if (TrackMouse()) TCommand::Dispatch(std::move(self));
}

bool TTrackCommand::TrackMouse() {
  TrackStep step{.anchor = start_, .previous = start_, .next = start_};
  std::optional<TrackStep> shown;
  LongPoint mouse = start_;

  while (HasView()) {
    if (step.moved || tracksWithoutMotion || step.phase == TrackPhase::kRelease) {
      // `previous` becomes the last `next` as TrackConstrain left it, not the raw mouse position.
      step.previous = std::exchange(step.next, mouse);
      TrackConstrain(step);
      if (shown) ToggleFeedback(*shown);
      TrackHook(step);
      if (step.phase == TrackPhase::kRelease) return true;

      // What the hook has invalidated is painted while the feedback is off the screen.
      if (view_) view_->UpdateNow();
      // The hook or the painting may have taken the view away.
      if (!HasView()) break;
      ToggleFeedback(step);
      shown = step;
    }

    const platform::MouseEvent event = platform::NextDragEvent();
    const LongPoint point = view_->ScreenToLocalPoint(event.screenPoint);
    step.phase = event.action == platform::MouseEvent::Action::kUp ? TrackPhase::kRelease : TrackPhase::kMove;
    // Compares raw positions in the view's coordinates, so scrolling under a resting mouse counts
    // as motion.
    step.moved = point != std::exchange(mouse, point);
  }
  return false;
}

bool TTrackCommand::HasView() const {
  return view_ && view_->GetWindow();
}

void TTrackCommand::ToggleFeedback(const TrackStep& step) {
  if (!HasView()) return;
  GraphicsPort& port = *view_->Focus();
  const TPortStateSaver saver(port);
  TrackFeedback(port, step);
}

void TTrackCommand::TrackConstrain(TrackStep& step) {
  view_->DoTrackConstrain(step);
}

void TTrackCommand::TrackFeedback(GraphicsPort& port, const TrackStep& step) {
  view_->DoTrackFeedback(port, step);
}

void TTrackCommand::TrackHook(const TrackStep& step) {
  view_->TrackMousePhase(step);
}
