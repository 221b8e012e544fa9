#pragma once

#include "commands/selection/selection_change.h"
#include "document/view/outline_overlay.h"
#include "pixels/masks/polygon_shape.h"
#include "tools/selection/marquee_tracker.h"

// How what is dragged out becomes a selection.
struct SelectionRequest {
  CommandNumber command = 0;
  SelectionMode mode = SelectionMode::kNew;
  AntiAlias antiAlias = AntiAlias::kYes;
  int32_t feather = 0;  // in pixels
  CutOffPart cutOff = CutOffPart::kDiscard;
};

// Hides the edges of a selection that is about to be replaced, for as long as it lives.
class HiddenEdges {
public:
  HiddenEdges(TImageView& view, SelectionMode mode);
  ~HiddenEdges();
  HiddenEdges(const HiddenEdges&) = delete;
  HiddenEdges& operator=(const HiddenEdges&) = delete;

private:
  TWeakRef<TImageView> view_;  // only if this has hidden them
};

// Posts the command that deselects, if there is a selection.
void PostDropSelection(TImageView& view);

class TSelectionMarqueeTracker final : public TMarqueeTracker {
public:
  TSelectionMarqueeTracker(TImageView& view, const TMouseSampleReader& start, const SelectionRequest& request,
                           const MarqueeSettings& settings, MarqueeOutline outline, Squaring squaring);

private:
  Tracking TrackRelease(const TrackSamples& step) override;

  SelectionRequest request_;
  MarqueeOutline shape_;
  HiddenEdges hiddenEdges_{View(), request_.mode};
};

// Collects the corners of an outline, in subpixels, and shows them with a rubber band from the last one.
class TPolygonTrackerBase : public TTracker {
public:
  TPolygonTrackerBase(TImageView& view, const TMouseSampleReader& start, const SelectionRequest& request);

protected:
  static constexpr platform::Ticks kDoubleClickTicks = 15;

  int VertexCount() const { return shape_->PointCount() - 1; }
  LongPoint LastVertex() const { return shape_->Points()[VertexCount() - 1]; }
  void AddVertex(LongPoint point);
  void MoveRubberBand(LongPoint point) { shape_->SetLastPoint(point); }
  // The first one stays: false for that.
  bool RemoveLastVertex();
  // In place of all there are; at least one. The marks are shown as small squares.
  void SetVertices(std::vector<LongPoint> vertices, std::span<const LongPoint> marks);

  // The keys that chose the mode count only when they are pressed anew.
  void IgnoreKeysOfMode(ModifierState& keys);
  static bool TakesBack(const platform::KeyEvent& key);
  // For that key, when there is nothing left to take back.
  static Tracking GiveUpBy(const platform::KeyEvent& key);

  // For every press, once.
  bool IsDoubleClick(const TMouseSampleReader& press);
  // Whether a click there would come back to the first corner.
  bool ClosesAt(const TMouseSampleReader& sample) const;
  void ShowCloseCursor(const TMouseSampleReader& sample, bool closes) const;
  // Selects what is inside. Fewer than three corners count as a click.
  Tracking Finish();

  void TrackCancel(const TrackSamples&) override { Finish(); }
  void ShowFeedback(const TrackSamples& step) override;

private:
  SelectionRequest request_;
  TCountedRef<TTrackedPolygonShape> shape_;
  TOutlineOverlay feedback_;
  std::optional<TMouseSampleReader> lastPress_;
  ModifierState heldSinceStart_;
  HiddenEdges hiddenEdges_{View(), request_.mode};
};

enum class LassoManner { kFreehand, kDotToDot };

// Follows the hand. While Alt is held, and always from dot to dot, it goes on in straight lines with the
// button up.
class TFreehandLassoTracker final : public TPolygonTrackerBase {
public:
  TFreehandLassoTracker(TImageView& view, const TMouseSampleReader& start, const SelectionRequest& request,
                        LassoManner manner)
      : TPolygonTrackerBase(view, start, request), manner_(manner) {}

private:
  Tracking TrackBegin(const TMouseSampleReader& press) override;
  Tracking TrackMove(const TrackSamples& step) override;
  Tracking TrackRelease(const TrackSamples& step) override;
  Tracking TrackMoveUp(const TrackSamples& step) override;
  bool GoesOnWithButtonUp(const TMouseSampleReader& sample) const;

  LassoManner manner_;
};

// A corner for each click. Shift keeps to straight lines and diagonals, Alt draws freehand, Delete takes a
// corner back, and Ctrl makes a click the last one.
class TPolygonLassoTracker final : public TPolygonTrackerBase {
public:
  using TPolygonTrackerBase::TPolygonTrackerBase;

private:
  void Constrain(TMouseSampleReader& sample) override;
  Tracking TrackBegin(const TMouseSampleReader& press) override;
  Tracking TrackMove(const TrackSamples& step) override;
  Tracking TrackRelease(const TrackSamples& step) override;
  Tracking TrackMoveUp(const TrackSamples& step) override;
  Tracking TrackKey(const platform::KeyEvent& key) override;

  bool isDoubleClick_ = false;
};
