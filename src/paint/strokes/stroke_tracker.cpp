/*
 * Turns a mouse press into a stroke. PostStroke posts a tracker, which does the command first,
 * builds the painter on its canvas, then feeds mouse samples to the stroke and flushes it when
 * feedback is shown. On release a command that has painted is posted; otherwise it stays in
 * command_, and the destructor abandons it. The end of the last stroke is shared, so that Shift
 * can go on from it.
 */
#include "paint/strokes/stroke_tracker.h"

#include <tuple>
#include <utility>

#include "core/failure.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "framework/features/features.h"
#include "tools/base/tracker.h"

namespace {

// Shorter moves, on the screen, are mostly the steps of the mouse's own grid.
constexpr double kLeastWayOnScreen = 2.5;

struct LastStroke {
  TWeakRef<TImageView> view;
  RealPoint end;
};

LastStroke& GetLastStroke() {
  return GetFeatures().Shared<LastStroke>();
}

// It takes the positions as they come: smoothing them would make the stroke depend on how fast it is painted.
class TStrokeTracker final : public TTracker {
public:
  TStrokeTracker(TImageView& view, const platform::MouseEvent& press, StrokePlan plan)
      : TTracker(view, press), plan_(std::move(plan)) {
    hysteresis = 0;
    failureMessage = plan_.operation;
  }

  // A release that posted the command has left command_ empty; one still here is abandoned first,
  // and giveUp takes back the rest last. Each step has its own Protect, so that a failure in one
  // doesn't keep the next from running.
  ~TStrokeTracker() override {
    if (!ViewIfAny()) return;
    if (command_) std::ignore = Protect([this] { command_->Abandon(); });
    std::ignore = Protect([this] { plan_.follow(std::nullopt); });
    if (command_) std::ignore = Protect([this] { plan_.giveUp(); });
  }

private:
  PathPoint PointOf(const TMouseSampleReader& sample) const {
    return {PlaceInImage(View(), sample.localPoint),
            static_cast<double>(sample.pressure) / platform::kFullPressure};
  }

  Tracking TrackBegin(const TMouseSampleReader& press) override {
    command_ = std::make_unique<TStrokeCommand>(plan_.command, View(), plan_.transparency);
    command_->DoIt();
    const StrokeCanvas canvas = command_->Canvas();
    // Nothing can be painted on an empty canvas. The stroke is then not made, and the destructor
    // abandons the command.
    if (canvas.bounds.IsEmpty()) return Tracking::kEnds;

    const PathPoint point = PointOf(press);
    const bool joins = press.modifiers.shift && GetLastStroke().view.Get() == &View();
    stroke_.emplace(plan_.dabs, plan_.makePainter(canvas),
                    PathPoint{joins ? GetLastStroke().end : point.place, point.pressure}, press.time);
    // When joining, this draws the line from the old end to the press.
    stroke_->MoveTo(point, press.time);
    stroke_->Flush();
    plan_.follow(point.place);
    return Tracking::kGoesOn;
  }

  Tracking TrackMove(const TrackSamples& step) override {
    // The least way in image pixels: at 200 percent, 2.5 pixels of the view are 1.25 here.
    const double leastWay = View().GetZoom().ViewToImageReal({0, kLeastWayOnScreen}).h;
    stroke_->MoveTo(PointOf(step.current), step.current.time, leastWay);
    return Tracking::kGoesOn;
  }

  void ShowFeedback(const TrackSamples& step) override {
    stroke_->Flush();
    plan_.follow(PointOf(step.current).place);
  }

  void StillFeedback(const TrackSamples&) override { stroke_->Flush(); }

  Tracking TrackRelease(const TrackSamples& step) override {
    stroke_->MoveTo(PointOf(step.current), step.current.time);
    stroke_->Flush();
    plan_.follow(stroke_->End());
    GetLastStroke() = {&View(), stroke_->End()};
    if (command_->HasPainted()) PostEvent(std::move(command_));
    return Tracking::kEnds;
  }

  StrokePlan plan_;
  std::unique_ptr<TStrokeCommand> command_;
  std::optional<Stroke> stroke_;
};

}  // namespace

void PostStroke(TImageView& view, const platform::MouseEvent& press, StrokePlan plan) {
  PostEvent(std::make_unique<TStrokeTracker>(view, press, std::move(plan)));
}

void ForgetLastStroke() {
  GetLastStroke() = {};
}

RealPoint PlaceInImage(const TImageView& view, LongPoint point) {
  return view.GetZoom().ViewToImageReal(ToRealPoint(point) + RealPoint{0.5, 0.5});
}
