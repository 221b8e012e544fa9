#pragma once

#include <memory>

#include "core/geometry.h"
#include "core/weak_ref.h"
#include "framework/events/command.h"

class GraphicsPort;
class TView;

enum class TrackPhase { kPress, kMove, kRelease };

// One step of a drag, in the coordinates of the tracked view.
struct TrackStep {
  TrackPhase phase = TrackPhase::kPress;
  LongPoint anchor;
  LongPoint previous;
  LongPoint next;
  bool moved = true;
};

// Follows the mouse from a press to its release, and is then performed like any command. Post it from
// DoMouseCommand. The hooks by default call the view's. When the view
// goes, or leaves its window, the drag ends and nothing is performed.
class TTrackCommand : public TCommand {
public:
  TTrackCommand(CommandNumber number, TView& view, LongPoint start,
                const CommandTraits& traits = kChangesNothing);

  void Dispatch(std::unique_ptr<TEvent> self) override;

  // Steps come every tick while the mouse rests, too.
  bool tracksWithoutMotion = false;

protected:
  // May change the step before the other two see it.
  virtual void TrackConstrain(TrackStep& step);
  // Draws something that a second call with the same step erases; every step gets that second call.
  virtual void TrackFeedback(GraphicsPort& port, const TrackStep& step);
  virtual void TrackHook(const TrackStep& step);

private:
  bool TrackMouse();
  void ToggleFeedback(const TrackStep& step);
  bool HasView() const;

  TWeakRef<TView> view_;
  LongPoint start_;
};
