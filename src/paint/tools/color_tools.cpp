/*
 * Sets up three brush tools that paint with the foreground colour. They differ in the settings
 * passed to TBrushTool and in PlanStroke, which reads the paint values from the view and puts a
 * painter factory into the plan. ColorPainter picks that factory: one with a constant colour, or
 * one that mixes the colour for a dab. The pencil can also trade the two colours, depending on the
 * pixel under the press.
 */
#include "paint/tools/color_tools.h"

#include <algorithm>
#include <utility>

#include "codes/paint.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/view_colors.h"
#include "framework/dialogs/form.h"
#include "paint/brushes/brush_tool.h"
#include "paint/strokes/coverage_painter.h"
#include "tools/base/tool_box.h"

namespace {

struct ValuePair {
  ChannelValues foreground;
  ChannelValues background;
};

ValuePair PaintValuesIn(const TImageView& view) {
  return {ValuesOfTargets(view, ForegroundValue), ValuesOfTargets(view, BackgroundValue)};
}

PainterFactory ColorPainter(const TImageView& view, BlendMode mode, const DabSettings& dabs,
                            const ValuePair& values) {
  // Bits and indexes have nothing between two of them.
  const ImageMode imageMode = view.Document().Mode();
  // The constant colour is also taken where the dabs would change it but a mix has no meaning:
  // half-way between indexes 10 and 20 is 15, which is just another entry of the colour table.
  if (!dabs.ChangesColor() || imageMode == ImageMode::kBitmap || imageMode == ImageMode::kIndexed) {
    // The lambda holds copies, because the factory is called later, when there is a canvas, and
    // the values passed in by reference may be gone by then.
    return [=](const StrokeCanvas& canvas) {
      return NewCoveragePainter(canvas, mode, ColorSource(canvas, values.foreground));
    };
  }
  const auto colorOf = [values](const Dab& dab) {
    ChannelValues mixed;
    // Goes channel by channel from the foreground towards the background; the dab's one share
    // serves them all.
    std::ranges::transform(
        values.foreground, values.background, mixed.begin(),
        [&](uint8_t from, uint8_t to) { return rows::Approach(from, to, dab.backgroundShare); });
    return mixed;
  };
  return [=](const StrokeCanvas& canvas) { return NewMixingPainter(canvas, mode, colorOf); };
}

class TPaintbrushTool final : public TBrushTool {
public:
  TPaintbrushTool()
      : TBrushTool({.id = ToolId::kPaintbrush,
                    .code = "pntb"_code,
                    .version = 3,
                    .name = kTextBrushTool,
                    .hint = kTextBrushHint,
                    .icon = kIconBrushTool,
                    .cursor = kCursorBrush,
                    .options = kViewBrushOptions,
                    .controlGivesPointer = true},
                   {.modes = BlendModeMenu::kPainting},
                   {.command = kCmdBrushStroke,
                    .operation = kTextPainting,
                    .brush = 8,
                    .stylus = {.size = true},
                    .paintsColor = true}) {}

private:
  void PlanStroke(TImageView& view, const TMouseSampleReader&, StrokePlan& plan) override {
    plan.makePainter = ColorPainter(view, GetBlendState(view).mode, plan.dabs, PaintValuesIn(view));
  }
};

class TAirbrushTool final : public TBrushTool {
public:
  TAirbrushTool()
      : TBrushTool(
            {.id = ToolId::kAirbrush,
             .code = "airb"_code,
             .version = 3,
             .name = kTextAirbrushTool,
             .hint = kTextAirbrushHint,
             .icon = kIconAirbrushTool,
             .cursor = kCursorAirbrush,
             .options = kViewBrushOptions,
             .controlGivesPointer = true},
            {.modes = BlendModeMenu::kPainting, .strengthKind = StrengthKind::kPressure, .strength = 50},
            {.command = kCmdAirbrushStroke,
             .operation = kTextSpraying,
             .brush = 9,
             .stylus = {.pressure = true},
             .paintsColor = true}) {}

private:
  void PlanStroke(TImageView& view, const TMouseSampleReader&, StrokePlan& plan) override {
    plan.dabs.spraysAtRest = true;
    plan.makePainter = ColorPainter(view, GetBlendState(view).mode, plan.dabs, PaintValuesIn(view));
  }
};

// Compares just the target channels, and each must match exactly: one step off in one channel
// gives false. A press outside the image is answered before any pixel is read.
bool PixelHasColor(const TImageView& view, LongPoint pixel, const ChannelValues& color) {
  if (!view.Document().GetBounds().ContainsPoint(pixel)) return false;
  const ChannelSet channels = view.Document().GetChannels();
  const PixelBufferRef& transparency = channels[kTransparencySlot];
  // A fully transparent pixel still holds colour values, but they don't show, so it doesn't count
  // as having the colour. When the composite isn't the target, the values themselves are compared
  // and this test is skipped.
  if (view.TargetsComposite() && transparency && transparency->GetPixel(pixel) == 0) return false;
  return std::ranges::all_of(SlotsInMask(view.TargetChannels()),
                             [&](int slot) { return channels[slot]->GetPixel(pixel) == color[slot]; });
}

class TPencilTool final : public TBrushTool {
public:
  TPencilTool()
      : TBrushTool({.id = ToolId::kPencil,
                    .code = "penc"_code,
                    .version = 3,
                    .name = kTextPencilTool,
                    .hint = kTextPencilHint,
                    .icon = kIconPencilTool,
                    .cursor = kCursorPencil,
                    .options = kViewPencilOptions,
                    .controlGivesPointer = true},
                   {.modes = BlendModeMenu::kPainting},
                   {.command = kCmdPencilStroke,
                    .operation = kTextDrawing,
                    .brush = 1,
                    .stylus = {.size = true},
                    .paintsColor = true}) {}

  bool UsesSoftEdges() const override { return false; }

  void BindOptions(Form& form) override {
    TBrushTool::BindOptions(form);
    form.Check("auto"_code, autoErase_);
  }

  void ResetSettings() override {
    TBrushTool::ResetSettings();
    autoErase_ = false;
  }

private:
  void ExchangeSettings(FieldExchange& fields) override {
    // Fields go by position and carry no names, so the base's come first and the order must stay
    // the same for stored settings to read back.
    TBrushTool::ExchangeSettings(fields);
    fields.Boolean(autoErase_);
  }

  void PlanStroke(TImageView& view, const TMouseSampleReader& press, StrokePlan& plan) override {
    ValuePair values = PaintValuesIn(view);
    // Decided once, at the press. With black as foreground and white as background, a stroke begun
    // on a black pixel is white for its whole length, and one begun on another colour is black.
    if (autoErase_ && PixelHasColor(view, press.PixelUnder(), values.foreground)) {
      std::swap(values.foreground, values.background);
    }
    // Both values go in, as dabs that change colour move from the first towards the second; a swap
    // turns that around too.
    plan.makePainter = ColorPainter(view, GetBlendState(view).mode, plan.dabs, values);
  }

  bool autoErase_ = false;
};

}  // namespace

void InstallColorTools(Features& features) {
  AddTool<TPaintbrushTool>(features);
  AddTool<TPencilTool>(features);
  AddTool<TAirbrushTool>(features);
}
