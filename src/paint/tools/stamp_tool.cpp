/*
 * Paints with pixels copied from a spot that a draggable marker shows, or with painters for the
 * saved pixels or colours. KeepMarker makes or drops the clone source as tool, view or kind
 * change, and a press either drags the marker or goes on to the brush. PlanStroke then turns the
 * marker's pixel and the press into an offset for the painter and for the callbacks that move the
 * marker. Tracker and callbacks share ownership of the source, so it can outlive the tool's own
 * hold on it.
 */
#include "paint/tools/stamp_tool.h"

#include <memory>
#include <optional>
#include <utility>

#include "codes/paint.h"
#include "commands/base/preconditions.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/view_hooks.h"
#include "foundation/geometry/subpixel.h"
#include "framework/dialogs/form.h"
#include "paint/brushes/brush_outline.h"
#include "paint/brushes/brush_tool.h"
#include "paint/strokes/coverage_painter.h"
#include "paint/tools/merged_option.h"
#include "paint/tools/saved_painters.h"
#include "paint/tools/source_marker.h"
#include "platform/cursor.h"
#include "tools/base/tool_box.h"
#include "tools/base/tracker.h"

namespace {

enum class StampKind {
  kRestarting = 0,  // every stroke begins at the marker
  kAligned = 1,     // the source keeps the distance that it had in the first stroke
  kSavedPixels = 5,
  kSavedColors = 6,
};

// Where the stamp copies from.
struct CloneSource {
  // The connected handler captures `this`, so a source must stay at one address; KeepMarker
  // creates it behind a shared pointer for that.
  explicit CloneSource(TImageView& view)
      : marker(view),
        imageReplaced(
            view.Document().Signals().imageReplaced.Connect([this](const LongRect&) { offset.reset(); })) {
    SetAtMarker();
  }

  // Fixes the layer that is the target now as the one to copy from, so that a later change of
  // target does not change the source. With the offset cleared, the next stroke measures a new
  // one.
  void SetAtMarker() {
    layer = Document().ImageData()->GetTargetLayerRef();
    offset.reset();
    ForgetLastStroke();
  }

  TImageDocument& Document() const { return marker.View()->Document(); }

  // The target stands in for one that has gone.
  int LayerIndex() const {
    const TImageData& image = *Document().ImageData();
    return (layer ? image.FindLayerIndex(*layer) : std::nullopt).value_or(image.GetTargetLayer());
  }

  TSourceMarker marker;
  LayerRef layer;
  std::optional<LongPoint> offset;  // from the source to the brush, once a stroke has fixed it
  Connection imageReplaced;         // in a trimmed photo, the old distance may lead out of it
};

class TMarkerTracker final : public TTracker {
public:
  TMarkerTracker(TImageView& view, const platform::MouseEvent& press, std::shared_ptr<CloneSource> source)
      : TTracker(view, press), source_(std::move(source)), startPixel_(source_->marker.Pixel()) {
    hysteresis = 0;
  }

private:
  void Follow(const TrackSamples& step) {
    // Measured from the press and not from the last step, so that rounding to whole pixels does
    // not add up during a drag.
    source_->marker.MoveTo(startPixel_ + FromSubpixel(step.current.imagePoint - step.start.imagePoint));
  }

  void ShowFeedback(const TrackSamples& step) override { Follow(step); }
  // The source's layer and offset change only on release, so putting the marker back undoes the
  // whole drag.
  void TrackEscape() override { source_->marker.MoveTo(startPixel_); }

  Tracking TrackRelease(const TrackSamples& step) override {
    Follow(step);
    source_->SetAtMarker();
    return Tracking::kEnds;
  }

  std::shared_ptr<CloneSource> source_;
  LongPoint startPixel_;
};

class TStampTool final : public TBrushTool {
public:
  TStampTool()
      : TBrushTool(
            {.id = ToolId::kStamp,
             .code = "stam"_code,
             .version = 4,
             .name = kTextStampTool,
             .hint = kTextStampHint,
             .icon = kIconStampTool,
             .cursor = kCursorStamp,
             .options = kViewStampOptions},
            {.modes = BlendModeMenu::kPainting},
            {.command = kCmdStampStroke, .operation = kTextStamping, .brush = 8, .stylus = {.size = true}}) {}

  TTool& GetEffectiveTool(const ModifierState&) override { return *this; }
  void Activate() override { KeepMarker(); }
  void Deactivate() override { source_.reset(); }
  ListItem Hint(const ModifierState& keys) const override {
    return Copies() || keys.shift ? TBrushTool::Hint(keys) : kTextSavedStampHint;
  }

  // There is one while the stamp copies, and a photo to put it in.
  void KeepMarker() {
    // Dropping comes first, so that one call can replace a source whose view has gone. A source in
    // another view that is still there is kept, which lets a stroke copy from one document into
    // another.
    if (!IsCurrent() || !Copies() || (source_ && !source_->marker.View())) source_.reset();
    if (IsCurrent() && Copies() && !source_ && ActiveImageView()) {
      source_ = std::make_shared<CloneSource>(*ActiveImageView());
    }
  }

  void SetCursor(TImageView& view, LongPoint point) override {
    KeepMarker();
    if (!IsOnMarker(view, point)) return TBrushTool::SetCursor(view, point);
    HideBrushOutlineCursor();
    platform::SetCursor(platform::StandardCursor::kMove);
  }

  void MouseDown(TImageView& view, LongPoint point, const platform::MouseEvent& event) override {
    KeepMarker();
    if (!IsOnMarker(view, point)) return TBrushTool::MouseDown(view, point, event);
    PostEvent(std::make_unique<TMarkerTracker>(view, event, source_));
  }

  void BindOptions(Form& form) override {
    using enum StampKind;
    TBrushTool::BindOptions(form);
    form.Choice(" opt"_code, kind_, {kRestarting, kAligned, kSavedPixels, kSavedColors}).OnChange([this] {
      // This goes first, since the new kind can create or drop the source. Clearing the offset
      // then makes the next stroke start at the marker.
      KeepMarker();
      if (source_) source_->offset.reset();
    });
    BindSampleMerged(form, samplesMerged_, [this] { return Copies(); });
  }

  void ResetSettings() override {
    TBrushTool::ResetSettings();
    kind_ = StampKind::kAligned;
    samplesMerged_ = false;
  }

private:
  bool Copies() const { return kind_ == StampKind::kRestarting || kind_ == StampKind::kAligned; }

  bool IsOnMarker(const TImageView& view, LongPoint point) const {
    return source_ && source_->marker.View() == &view && source_->marker.HitTest(point);
  }

  // Every run starts with the aligned kind.
  void ExchangeSettings(FieldExchange& fields) override {
    TBrushTool::ExchangeSettings(fields);
    // The exchange gets a copy that is not assigned back, so kind_ stays as it was, while the
    // field keeps its place before the next one.
    auto kind = static_cast<int16_t>(kind_);
    fields.Short(kind);
    fields.Boolean(samplesMerged_);
  }

  void PlanStroke(TImageView& view, const TMouseSampleReader& press, StrokePlan& plan) override {
    const BlendMode mode = GetBlendState(view).mode;
    if (Copies()) return PlanCopying(view, PixelAt(PlaceInImage(view, press.localPoint)), mode, plan);
    if (kind_ == StampKind::kSavedColors) RejectBitmapImage(view);
    plan.makePainter =
        kind_ == StampKind::kSavedColors ? SavedColorPainter(view, mode) : RevertPainter(view, mode);
  }

  void PlanCopying(const TImageView& view, LongPoint pressed, BlendMode mode, StrokePlan& plan) {
    if (!source_ || !CanCopyBetween(source_->Document(), view)) RaiseFailure(kErrNothingToCopyFrom);
    const LongPoint start = source_->marker.Pixel();
    // With the marker at (100, 100) and a press at (40, 250) the offset is (-60, 150). An aligned
    // stroke stores it, so a later press at (80, 300) copies from (140, 150). The restarting kind
    // stores none, and measures every stroke from the marker.
    const LongPoint offset = source_->offset.value_or(pressed - start);
    const bool isAligned = kind_ == StampKind::kAligned;
    // Built before the offset is stored below, so that `before` holds the earlier value or none.
    plan.giveUp = [=, source = source_, before = source_->offset] {
      source->offset = before;
      if (source->marker.View()) source->marker.MoveTo(start);
    };
    if (isAligned) source_->offset = offset;

    plan.makePainter = [=, image = source_->Document().ImageData(),
                        layer = samplesMerged_ ? kMergedLayer
                                               : source_->LayerIndex()](const StrokeCanvas& canvas) {
      return NewCoveragePainter(canvas, mode, MovedSource(ImageSource(canvas, *image, layer), offset));
    };
    // The marker goes along, so that the user sees what is being copied.
    plan.follow = [=, source = source_](std::optional<RealPoint> place) {
      // Without a place, an aligned marker stays where it got to, and that of the restarting kind
      // returns to where the stroke found it.
      if (!source->marker.View() || (!place && isAligned)) return;
      source->marker.MoveTo(place ? PixelAt(*place) - offset : start);
    };
  }

  // Between two documents, mode and depth must agree, and indexed pixels are refused, as their
  // numbers refer to each document's own colour table. In RGB the composite mask is binary 111, so
  // a target in slot 3 leaves binary 1000 and is refused.
  static bool CanCopyBetween(const TImageDocument& from, const TImageView& to) {
    if (&from == &to.Document()) return true;
    return from.Mode() == to.Document().Mode() && from.Depth() == to.Document().Depth() &&
           from.Mode() != ImageMode::kIndexed &&
           (to.TargetChannels() & ~CompositeMaskForMode(from.Mode())) == 0;
  }

  StampKind kind_ = StampKind::kAligned;
  bool samplesMerged_ = false;
  std::shared_ptr<CloneSource> source_;
};

}  // namespace

// Both listeners hold a plain reference, so the tool must live as long as they can be called.
void InstallStampTool(Features& features) {
  auto& stamp = AddTool<TStampTool>(features);
  features.Listen(GetImageViewSignals().activeViewChanged, [&stamp] { stamp.KeepMarker(); });
  features.Listen(Tools().toolChanged, [&stamp](TTool&) { stamp.KeepMarker(); });
}
