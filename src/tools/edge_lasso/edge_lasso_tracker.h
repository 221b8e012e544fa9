#pragma once

#include <optional>

#include "tools/edge_lasso/edge_select.h"
#include "tools/selection/selection_trackers.h"

// With the button up the outline follows the photo's edges to the mouse, and a click anchors it. A drag draws
// a straight line, or with Alt a free one. Delete takes an anchor back. Ctrl makes a click the last one, and
// Shift then closes the outline along the edges.
class TEdgeLassoTracker final : public TPolygonTrackerBase {
public:
  TEdgeLassoTracker(TImageView& view, const TMouseSampleReader& start, const SelectionRequest& request,
                    const EdgeSelectParameters& parameters);

private:
  void Constrain(TMouseSampleReader& sample) override;
  Tracking TrackBegin(const TMouseSampleReader& press) override;
  Tracking HysteresisPassed(const TrackSamples& step) override;
  Tracking TrackMove(const TrackSamples& step) override;
  Tracking TrackRelease(const TrackSamples& step) override;
  Tracking TrackMoveUp(const TrackSamples& step) override;
  Tracking TrackKey(const platform::KeyEvent& key) override;

  LongPoint ToEngine(const TMouseSampleReader& sample) const;
  void AddAnchor(const TMouseSampleReader& sample);
  void CloseAt(const TMouseSampleReader& sample);
  void ShowEngineOutline();

  int reduction_;  // pixels of the photo to one of the engine
  EdgeSelect engine_;
  LongPoint followed_;  // where the engine last saw the mouse
  bool isDoubleClick_ = false;
  // A click on the first anchor ends it a moment later, so that a second click starts nothing new.
  std::optional<platform::Ticks> closedAt_;
};
