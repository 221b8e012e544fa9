/*
 * Defines the eraser, a brush tool with four modes that either wipes pixels or paints them back
 * from the saved version. The settings hold the mode and two strengths, and ApplyMode hands the
 * strength of the current mode to TBrushTool, so it has to run after a change of mode. PlanStroke
 * turns the mode and the keys held at the press into dabs and a painter. The options also have a
 * button that erases everything at once, with a title that follows the active view.
 */
#include "paint/tools/eraser_tool.h"

#include <algorithm>
#include <cmath>

#include "codes/paint.h"
#include "commands/selection/clear.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/view_colors.h"
#include "foundation/resources/resources.h"
#include "framework/controls/buttons.h"
#include "framework/dialogs/form.h"
#include "paint/brushes/brush_tool.h"
#include "paint/strokes/coverage_painter.h"
#include "paint/tools/saved_painters.h"
#include "tools/base/tool_box.h"

namespace {

// The preferences store the numbers.
enum class EraserMode { kBrush = 1, kAirbrush, kPencil, kBlock };

constexpr double kBlockOnScreen = 16;

struct EraserSettings {
  bool erasesToSaved = false;
  EraserMode mode = EraserMode::kBrush;
  int opacity = 100;  // the strength of all modes but the airbrush
  int pressure = 50;  // the airbrush's
};

bool HasSavedVersion() {
  return ActiveImageView() && !ActiveImageView()->Document().GetFileHandler().Origin().empty();
}

std::string TitleOfEraseAll() {
  const TImageView* view = ActiveImageView();
  if (!view) return GetIndexedString(kTextEraseWholePhoto);
  if (view->TargetsComposite() && view->Document().Mode() != ImageMode::kMultichannel) {
    return GetIndexedString(view->Document().IsFlat() ? kTextEraseWholePhoto : kTextEraseWholeLayer);
  }
  // Reached also by a multichannel document whose composite is the target.
  return GetIndexedString(view->HasSingleTarget() ? kTextEraseWholeChannel : kTextEraseWholeChannels);
}

class TEraserTool final : public TBrushTool {
public:
  TEraserTool()
      : TBrushTool({.id = ToolId::kEraser,
                    .code = "eras"_code,
                    .version = 7,
                    .name = kTextEraserTool,
                    .hint = kTextEraserHint,
                    .icon = kIconEraserTool,
                    .options = kViewEraserOptions,
                    .controlGivesPointer = true},
                   {.modes = std::nullopt, .mode = BlendMode::kClear},
                   {.command = kCmdEraserStroke,
                    .operation = kTextErasing,
                    .brush = 4,
                    .stylus = {.opacity = true, .pressure = true}}) {}

  // The block has no brush: its size comes from the zoom, in PlanStroke.
  std::optional<int> GetBrushIndex() const override {
    return IsBlock() ? std::nullopt : TBrushTool::GetBrushIndex();
  }
  bool UsesSoftEdges() const override {
    return settings_.mode != EraserMode::kPencil && TBrushTool::UsesSoftEdges();
  }

  StrengthKind GetStrengthKind() const override {
    return IsBlock() ? StrengthKind::kNone : Sprays() ? StrengthKind::kPressure : StrengthKind::kOpacity;
  }

  void SetStrength(int percent) override {
    // Kept under the current mode, so that 30 set for the airbrush leaves the opacity of the other
    // modes alone and comes back with the airbrush.
    StrengthOfMode() = percent;
    TBrushTool::SetStrength(percent);
  }

  void SetCursor(TImageView& view, LongPoint point) override {
    const bool toSaved = ErasesToSaved(view, ModifierState::ReadKeyboard());
    SetBrushCursor(view, point,
                   IsBlock() ? (toSaved ? kCursorBlockToSaved : kCursorBlock)
                             : (toSaved ? kCursorEraserToSaved : kCursorEraser));
  }

  ListItem Hint(const ModifierState& keys) const override {
    // The comparison works as an exclusive or: the key turns the setting around. Unlike
    // ErasesToSaved, this has no view to ask for a saved version.
    return settings_.erasesToSaved != keys.option ? kTextSavedStampHint : TBrushTool::Hint(keys);
  }

  void AlternateClick() override {
    // Goes round the modes by their numbers: 1, 2, 3, 4 and back to 1. This needs the numbers to
    // be consecutive and the block to be the last.
    settings_.mode =
        IsBlock() ? EraserMode::kBrush : static_cast<EraserMode>(static_cast<int>(settings_.mode) + 1);
    ApplyMode();
    UpdateOptionsView();
  }

  void BindOptions(Form& form) override {
    using enum EraserMode;
    TBrushTool::BindOptions(form);
    form.Choice("kind"_code, settings_.mode, {kBrush, kAirbrush, kPencil, kBlock}).OnChange([this] {
      ApplyMode();
    });
    // Without a saved version the box shows as off, but the setting is kept and shows again once a
    // document that has one is active.
    form.Check("magc"_code, {[this] { return settings_.erasesToSaved && HasSavedVersion(); },
                             [this](bool isOn) { settings_.erasesToSaved = isOn; }})
        .EnabledIf(HasSavedVersion);
    // The handler dereferences the active view without a test; it relies on the button being
    // disabled when there is none.
    form.Button(" all"_code, [] { PostEraseImageCommand(*ActiveImageView()); }).EnabledIf([] {
      return ActiveImageView() != nullptr;
    });
    auto& button = form.Get<TButton>(" all"_code);
    // The title goes one way, from TitleOfEraseAll to the button; the setter is empty because a
    // title isn't edited.
    form.Bind<std::string>(button, {TitleOfEraseAll, [](const std::string&) {}},
                           {[&button](const std::string& title) { button.SetControlTitle(title); },
                            [] { return std::nullopt; }});
  }

  void ResetSettings() override {
    TBrushTool::ResetSettings();
    settings_ = {};
  }

private:
  bool IsBlock() const { return settings_.mode == EraserMode::kBlock; }
  bool Sprays() const { return settings_.mode == EraserMode::kAirbrush; }
  int& StrengthOfMode() { return Sprays() ? settings_.pressure : settings_.opacity; }
  void ApplyMode() { TBrushTool::SetStrength(StrengthOfMode()); }

  // Alt turns the choice around.
  bool ErasesToSaved(const TImageView& view, const ModifierState& keys) const {
    // With the box on and a saved version, a plain press gives true and Alt gives false. With the
    // box off, Alt gives true.
    return (settings_.erasesToSaved && !view.Document().GetFileHandler().Origin().empty()) != keys.option;
  }

  void ExchangeSettings(FieldExchange& fields) override {
    if (IsBlock()) fadeSteps = 0;
    TBrushTool::ExchangeSettings(fields);
    fields.Boolean(settings_.erasesToSaved);
    fields.Short(settings_.mode, EraserMode::kBrush, EraserMode::kBlock);
    fields.Boolean(stylus.opacity);
    fields.Short(settings_.opacity, 1, 100);
    fields.Boolean(stylus.pressure);
    fields.Short(settings_.pressure, 1, 100);
    // The exchange may have changed the mode and both strengths, so the base is given the current
    // one anew.
    ApplyMode();
  }

  void PlanStroke(TImageView& view, const TMouseSampleReader& press, StrokePlan& plan) override {
    if (IsBlock()) {
      const int side = Round(view.GetZoom().ViewToImageReal({0, kBlockOnScreen})).h;
      // The block keeps its size on the screen: at 200 percent, 16 pixels of the view are 8 in the
      // image. This replaces the brush's dab settings altogether, so spraysAtRest has to be set
      // after it.
      plan.dabs = {.shape = TipShape::kBlock, .diameter = std::clamp(side, 1, kLargestTip)};
    }
    plan.dabs.spraysAtRest = Sprays();
    if (ErasesToSaved(view, press.modifiers)) {
      plan.command = kCmdEraseToSavedStroke;
      plan.operation = kTextRestoring;
      plan.makePainter = WithFailureMessage(kTextRestoring, [&] { return RevertPainter(view); });
      return;
    }
    // The fill values are read now and kept in the lambda, but whether there is transparency is
    // asked of the canvas, which comes later. With transparency the pixels are cleared; without it
    // they are painted with the fill values.
    plan.makePainter = [left = ValuesOfTargets(view, FillValueForSelection)](const StrokeCanvas& canvas) {
      const BlendMode mode = canvas.live[kTransparencySlot] ? BlendMode::kClear : BlendMode::kNormal;
      return NewCoveragePainter(canvas, mode, ColorSource(canvas, left));
    };
  }

  EraserSettings settings_;
};

}  // namespace

void InstallEraserTool(Features& features) {
  AddTool<TEraserTool>(features);
}
