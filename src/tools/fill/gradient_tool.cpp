/*
 * Lets the user drag out a gradient and posts the fill when the button is released. MouseDown
 * checks the view and starts a tracker with copies of the current settings and blend state. The
 * tracker moves the end of a line outline during the drag and builds the Gradient from the pixels
 * under the press and the release. The tool itself keeps the settings, which the options form
 * edits and ExchangeSettings passes on as short numbers.
 */
#include "tools/fill/gradient_tool.h"

#include "codes/tools/base.h"
#include "codes/tools/fill.h"
#include "document/info/info_updates.h"
#include "document/view/image_view.h"
#include "document/view/outline_overlay.h"
#include "foundation/geometry/subpixel.h"
#include "framework/dialogs/form.h"
#include "pixels/masks/polygon_shape.h"
#include "tools/base/blending_tool.h"
#include "tools/base/tool_box.h"
#include "tools/base/tracker.h"
#include "tools/fill/gradient_fill.h"

namespace {

// With a cross where it starts.
class TGradientLine final : public TPolygonShape {
public:
  // Both points begin at the press. SetLastPoint then moves the second, and the first stays as the
  // centre of the cross.
  explicit TGradientLine(LongPoint start) {
    AddPoint(start);
    AddPoint(start);
  }

  void DrawOutline(MaskPort& port, const LongRect& clip) const override {
    TPolygonShape::DrawOutline(port, clip);
    // The start is zoomed before the cross is drawn, so its arms are 4 pixels of the port at any
    // magnification.
    const LongPoint start = FromSubpixelFloor(ZoomPair(Points().front(), port.Zoom()));
    for (int32_t along = -kArm; along <= kArm; ++along) {
      port.SetPixel(start + LongPoint{along, 0});
      port.SetPixel(start + LongPoint{0, along});
    }
  }

protected:
  // The arms stick out beyond the line, so the margin has to be larger than their length.
  int OutlineMargin() const override { return kArm + 1; }

private:
  static constexpr int32_t kArm = 4;
};

class TGradientTracker final : public TTracker {
public:
  TGradientTracker(TImageView& view, const platform::MouseEvent& press, const GradientSettings& settings,
                   const ToolBlendState& blend)
      : TTracker(view, press), settings_(settings), blend_(blend), feedback_(view) {
    failureMessage = kTextBlendingColors;
  }

private:
  Tracking TrackBegin(const TMouseSampleReader& start) override {
    // The overlay shares this line, so ShowFeedback only has to move its last point. TrackBegin
    // must have run before that.
    line_ = MakeCounted<TGradientLine>(start.imagePoint);
    feedback_.SetToolOutline(line_);
    return Tracking::kGoesOn;
  }

  void ShowFeedback(const TrackSamples& step) override { line_->SetLastPoint(step.current.imagePoint); }

  void ShowInfo(const TrackSamples& step) override {
    ShowInfoAtPoint(View(), step.start.localPoint, step.current.PixelUnder() - step.start.PixelUnder());
  }

  Tracking TrackRelease(const TrackSamples& step) override {
    // The colours are left to their default, which reads the paint colours at the release and not
    // at the press.
    const Gradient gradient = {step.start.PixelUnder(), step.current.PixelUnder(), settings_};
    // Moving out and back to the same pixel leaves a gradient without length or direction, so
    // nothing is posted.
    if (HasMoved() && gradient.start != gradient.end) {
      PostEvent(NewGradientFillCommand(View(), gradient, blend_));
    }
    return Tracking::kEnds;
  }

  GradientSettings settings_;
  ToolBlendState blend_;
  TCountedRef<TGradientLine> line_;
  TOutlineOverlay feedback_;
};

class TGradientTool final : public TBlendingTool {
public:
  TGradientTool()
      : TBlendingTool({.id = ToolId::kGradient,
                       .code = "bndT"_code,
                       .version = 5,
                       .name = kTextGradientTool,
                       .hint = kTextGradientHint,
                       .icon = kIconGradientTool,
                       .cursor = kCursorGradient,
                       .preciseCursor = kCursorPrecise,
                       .options = kViewGradientOptions,
                       .controlGivesPointer = true},
                      {.modes = BlendModeMenu::kPainting}) {}

  void MouseDown(TImageView& view, LongPoint, const platform::MouseEvent& event) override {
    // Checked before the drag starts, so that the user does not draw a line for a fill that is
    // refused. NewGradientFillCommand checks again at the release.
    WithFailureMessage(kTextBlendingColors, [&] { CheckCanFillWithGradient(view); });
    PostEvent(std::make_unique<TGradientTracker>(view, event, settings_, GetBlendState(view)));
  }

  void BindOptions(Form& form) override {
    using enum GradientKind;
    TBlendingTool::BindOptions(form);
    // The list puts the fading kinds before the hue kinds, unlike the enum, so the order here is
    // not that of the stored numbers.
    form.Choice("spac"_code, settings_.kind,
                {kForegroundToBackground, kForegroundToClear, kClearToForeground, kHueDownward, kHueUpward});
    form.Choice("type"_code, settings_.shape);
    form.Number("skws"_code, settings_.midpoint,
                {.range = {GradientSettings::kLeastMidpoint, GradientSettings::kMostMidpoint}});
    // BuildRamp ignores the offset for a linear gradient, so the field is enabled just for the
    // radial shape.
    form.Number("offs"_code, settings_.radialOffset, {.range = {0, GradientSettings::kMostRadialOffset}})
        .EnabledIf([this] { return settings_.shape == GradientShape::kRadial; });
    form.Check("dith"_code, settings_.dither);
  }

  void ResetSettings() override {
    TBlendingTool::ResetSettings();
    settings_ = {};
  }

private:
  void ExchangeSettings(FieldExchange& fields) override {
    TBlendingTool::ExchangeSettings(fields);
    // The bounds name the first and last enumerators; a kind added after kClearToForeground needs
    // the upper one moved.
    fields.Short(settings_.kind, GradientKind::kForegroundToBackground, GradientKind::kClearToForeground);
    fields.Short(settings_.shape, GradientShape::kLinear, GradientShape::kRadial);
    fields.Short(settings_.midpoint, GradientSettings::kLeastMidpoint, GradientSettings::kMostMidpoint);
    fields.Short(settings_.radialOffset, 0, GradientSettings::kMostRadialOffset);
    // A bool goes through a short of its own, and any number but zero comes back as true.
    int16_t dither = settings_.dither;
    fields.Short(dither);
    settings_.dither = dither != 0;
  }

  GradientSettings settings_;
};

}  // namespace

void InstallGradientTool(Features& features) {
  AddTool<TGradientTool>(features);
}
