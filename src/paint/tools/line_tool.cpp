/*
 * Lets the user drag out a straight line and fills its outline with the foreground colour. A press
 * copies the tool's settings and blending into a tracker, which shows the outline as an overlay
 * during the drag and on release posts one fill command with a mask made from the same shape. The
 * width is kept in pixels and the size of the arrowheads in percent of it; both become subpixels
 * only when the style is asked for. InstallLineTool has to run before SetLineWidth, which looks
 * the tool up by its id.
 */
#include "paint/tools/line_tool.h"

#include "codes/paint.h"
#include "codes/tools/base.h"
#include "commands/base/preconditions.h"
#include "commands/fill/fill_commands.h"
#include "document/image/image_document.h"
#include "document/image/paint_colors.h"
#include "document/info/info_updates.h"
#include "document/view/image_view.h"
#include "document/view/outline_overlay.h"
#include "foundation/geometry/subpixel.h"
#include "framework/dialogs/form.h"
#include "paint/brushes/paint_color_field.h"
#include "paint/tools/line_outline.h"
#include "pixels/masks/polygon_shape.h"
#include "tools/base/blending_tool.h"
#include "tools/base/tool_box.h"
#include "tools/base/tracker.h"

namespace {

constexpr NumberRange kLineWidths = {1, 1000};
constexpr NumberRange kArrowWidths = {10, 1000};
constexpr NumberRange kArrowLengths = {10, 5000};
constexpr NumberRange kConcavities = {-50, 50};

struct LineSettings {
  LineStyle Style() const {
    const int32_t subpixels = width * kSubpixelsPerPixel;
    // At a width of 1 pixel, 500 percent becomes the factor 5 and makes the arrowhead 5 pixels
    // wide, and 1000 percent makes it 10 pixels long.
    const auto share = [&](int32_t percent) { return MultiplyFixed(subpixels, DivideFixed(percent, 100)); };
    const LineEnd arrow = {share(arrowWidth), share(arrowLength)};
    const LineEnd plain = {subpixels, 0};
    return {subpixels, arrowAtStart ? arrow : plain, arrowAtEnd ? arrow : plain, concavity};
  }

  int32_t width = 1;
  int32_t arrowWidth = 500;  // both in percent of the width
  int32_t arrowLength = 1000;
  int32_t concavity = 0;
  bool arrowAtStart = false;
  bool arrowAtEnd = false;
  bool antiAlias = true;
};

class TLineTracker final : public TWindowDragTracker {
public:
  TLineTracker(TImageView& view, const platform::MouseEvent& press, const LineSettings& settings,
               const ToolBlendState& blend)
      : TWindowDragTracker(view, press), settings_(settings), blend_(blend), feedback_(view) {
    hysteresis = 0;
    failureMessage = kTextDrawingLine;
  }

private:
  // Between the middles of the screen's pixels.
  ShapeRef ShapeOf(const TrackSamples& step) const {
    // Half a screen pixel, measured in image subpixels: at 4 times magnification it is an eighth
    // of an image pixel. The max keeps the divisor from falling below 1, so the shift is never
    // more than half an image pixel.
    const int32_t half = kSubpixelsPerPixel / 2 / std::max(1, View().Magnification());
    const LongPoint middle = {half, half};
    const auto shape = MakeCounted<TPolygonShape>();
    shape->ReplacePoints(0, OutlineOfLine(step.start.imagePoint + middle, step.current.imagePoint + middle,
                                          settings_.Style()));
    shape->Close();
    return shape;
  }

  void ShowFeedback(const TrackSamples& step) override { feedback_.SetToolOutline(ShapeOf(step)); }

  void ShowInfo(const TrackSamples& step) override {
    ShowInfoAtPoint(View(), step.start.localPoint, step.current.PixelUnder() - step.start.PixelUnder());
  }

  Tracking TrackRelease(const TrackSamples& step) override {
    // A press let go on the point where it began has no line to draw, and ends without a command.
    if (step.current.imagePoint == step.start.imagePoint) return Tracking::kEnds;
    const ImageMode mode = View().Document().Mode();
    // A bitmap has no shades for a soft edge, and an indexed image has only the colours of its
    // table, so for both the option is passed over.
    const bool smooths = settings_.antiAlias && mode != ImageMode::kBitmap && mode != ImageMode::kIndexed;
    const MaskSourceRef line =
        NewFeatheredShapeSource(ShapeOf(step), smooths ? AntiAlias::kYes : AntiAlias::kNo, 0);
    PostEvent(NewFillCommand(kCmdDrawLine, View(), blend_, FillKind::kForeground, line));
    return Tracking::kEnds;
  }

  // Copies from the moment of the press, so a change of the tool's options can't alter a line that
  // is being drawn.
  LineSettings settings_;
  ToolBlendState blend_;
  TOutlineOverlay feedback_;
};

class TLineTool final : public TBlendingTool {
public:
  explicit TLineTool(TSettingsRecord& dialogPosition)
      : TBlendingTool({.id = ToolId::kLine,
                       .code = "linT"_code,
                       .version = 4,
                       .name = kTextLineTool,
                       .hint = kTextLineHint,
                       .icon = kIconLineTool,
                       .cursor = kCursorLine,
                       .preciseCursor = kCursorPrecise,
                       .options = kViewLineOptions,
                       .controlGivesPointer = true}),
        dialogPosition_(dialogPosition) {}

  void SetWidth(int width) {
    settings_.width = width;
    UpdateOptionsView();
  }

  ListItem Hint(const ModifierState& keys) const override {
    return keys.shift ? kTextStraightLineHint : TTool::Hint(keys);
  }

  void MouseDown(TImageView& view, LongPoint, const platform::MouseEvent& event) override {
    WithFailureMessage(kTextDrawingLine, [&] { CheckCanPaint(view); });
    PostEvent(std::make_unique<TLineTracker>(view, event, settings_, GetBlendState(view)));
  }

  void BindOptions(Form& form) override {
    TBlendingTool::BindOptions(form);
    BindPaintColor(form);
    form.Number("lwid"_code, settings_.width, {kLineWidths});
    form.Check("anti"_code, settings_.antiAlias);
    form.Check("astr"_code, settings_.arrowAtStart);
    form.Check("aend"_code, settings_.arrowAtEnd);
    // The dialog sets only the shape of arrowheads, so the button needs at least one end that has
    // one.
    form.Button("shap"_code, [this] { RunArrowheadDialog(); }).EnabledIf([this] {
      return settings_.arrowAtStart || settings_.arrowAtEnd;
    });
  }

  void ResetSettings() override {
    TBlendingTool::ResetSettings();
    settings_ = {};
  }

private:
  void RunArrowheadDialog() {
    Form form(kViewArrowheads);
    form.Number("awid"_code, settings_.arrowWidth, {kArrowWidths});
    form.Number("alen"_code, settings_.arrowLength, {kArrowLengths});
    form.Number("acon"_code, settings_.concavity, {kConcavities});
    form.Run(dialogPosition_);
  }

  void ExchangeSettings(FieldExchange& fields) override {
    TBlendingTool::ExchangeSettings(fields);
    // The fields are passed without names, so their order is the layout of the settings and has to
    // stay as it is. The ranges are the same ones that the form and the dialog use.
    const auto number = [&](int32_t& value, NumberRange range) {
      fields.Short(value, range.minimum, range.maximum);
    };
    number(settings_.width, kLineWidths);
    number(settings_.arrowWidth, kArrowWidths);
    number(settings_.arrowLength, kArrowLengths);
    number(settings_.concavity, kConcavities);
    fields.Boolean(settings_.arrowAtStart);
    fields.Boolean(settings_.arrowAtEnd);
    fields.Boolean(settings_.antiAlias);
  }

  TSettingsRecord& dialogPosition_;
  LineSettings settings_;
};

}  // namespace

void InstallLineTool(Features& features) {
  // The tool keeps a reference to this section for the place of its dialog, so the section has to
  // outlive the tool.
  auto& tool = AddTool<TLineTool>(features, features.Section<TSettingsRecord>("lnoL"_code));
  features.Listen(PaintColors().changed, [&tool] {
    if (tool.IsCurrent()) tool.UpdateOptionsView();
  });
}

void SetLineWidth(int width) {
  // The cast is to a reference, so it throws if a tool of another class has this id.
  dynamic_cast<TLineTool&>(*Tools().Find(ToolId::kLine)).SetWidth(width);
}
