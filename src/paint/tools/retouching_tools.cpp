/*
 * Sets up the brush tools that rework the pixels already in an image. In PlanStroke each tool
 * checks the image's mode and leaves a makePainter function in the plan, which is handed the
 * canvas later and builds the painter for it. Smudge, blur and sharpen share their merged sampling
 * and choice of blend mode through TMixingTool; blur and sharpen also share their planning and
 * supply a kernel each. Dodge, burn and sponge are one class, set apart by their descriptions.
 * Options that a painter needs are captured by value with the plan, so later changes to them don't
 * reach it.
 */
#include "paint/tools/retouching_tools.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "codes/paint.h"
#include "commands/base/preconditions.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/view_colors.h"
#include "framework/dialogs/form.h"
#include "paint/brushes/brush_tool.h"
#include "paint/strokes/coverage_painter.h"
#include "paint/strokes/smudge_painter.h"
#include "paint/tools/merged_option.h"
#include "pixels/neighbourhood/blur.h"
#include "tools/base/tool_box.h"

namespace {

// A stroke has to show in a photo that is seen whole. Sharpening draws a rim as wide as its radius.
constexpr int kDiametersPerBlurRadius = 8;
constexpr int kDiametersPerSharpenRadius = 24;
// With fewer, an edge is repeated in stripes and not smeared.
constexpr double kSmudgesPerDiameter = 28;
constexpr StylusFlags kPressureOnly = {.pressure = true};

BlendingDescription Retouching(std::optional<ToolId> partner = {}) {
  return {.modes = BlendModeMenu::kRetouch,
          .strengthKind = StrengthKind::kPressure,
          .strength = 50,
          .partner = partner};
}

// The pop-up 'tool' changes among them.
void BindRelatedTools(Form& form, const std::vector<ToolId>& tools) {
  // The place of the current tool in the list: of blur and sharpen, sharpen gives 1. A tool that
  // isn't in the list gives the list's size, which is the index of no item.
  const auto current = [tools] {
    return static_cast<int>(std::ranges::find(tools, Tools().Current().Id()) - tools.begin());
  };
  form.Choice("tool"_code, {current, [tools](int at) { SetCurrentTool(tools.at(at)); }});
}

// Lays down a mixture of the pixels around.
class TMixingTool : public TBrushTool {
public:
  using TBrushTool::TBrushTool;

  void BindOptions(Form& form) override {
    TBrushTool::BindOptions(form);
    BindSampleMerged(form, samplesMerged);
  }

  void ResetSettings() override {
    TBrushTool::ResetSettings();
    samplesMerged = false;
  }

protected:
  // What is made of the layer's own pixels takes their place, and must not make them more opaque.
  BlendMode PlanBlending(const TImageView& view, StrokePlan& plan) const {
    // Merged pixels come from other layers too, so they are blended in the chosen mode as it is.
    // With the layer's own pixels, normal becomes kRevert, while another mode is kept and the
    // transparency is locked through the plan. So a caller needs this for its effect on the plan
    // as well as for its result.
    CheckModeAllowsPainting(view);
    const BlendMode mode = GetBlendState(view).mode;
    if (samplesMerged) return mode;
    if (mode == BlendMode::kNormal) return BlendMode::kRevert;
    plan.transparency = Transparency::kPreserved;
    return mode;
  }

  bool samplesMerged = false;
};

class TSmudgeTool final : public TMixingTool {
public:
  TSmudgeTool()
      : TMixingTool(
            {.id = ToolId::kSmudge,
             .code = "smud"_code,
             .version = 5,
             .name = kTextSmudgeTool,
             .hint = kTextSmudgeHint,
             .icon = kIconSmudgeTool,
             .cursor = kCursorSmudge,
             .options = kViewSmudgeOptions,
             .controlGivesPointer = true},
            Retouching(),
            {.command = kCmdSmudgeStroke, .operation = kTextSmudging, .brush = 8, .stylus = kPressureOnly}) {}

  void BindOptions(Form& form) override {
    TMixingTool::BindOptions(form);
    form.Check("fing"_code, fingerPaints_);
  }

  void ResetSettings() override {
    TMixingTool::ResetSettings();
    fingerPaints_ = false;
  }

private:
  // The base's fields come first and these follow without names, so a field put in between would
  // shift the ones after it.
  void ExchangeSettings(FieldExchange& fields) override {
    TMixingTool::ExchangeSettings(fields);
    fields.Boolean(fingerPaints_);
    fields.Boolean(samplesMerged);
  }

  void PlanStroke(TImageView& view, const TMouseSampleReader&, StrokePlan& plan) override {
    // The brush's diameter has to be in the plan already when this is called.
    Smudging smudging = {.mode = PlanBlending(view, plan), .diameter = plan.dabs.diameter};
    // With finger painting the smear begins in the foreground colour, given as values for the
    // target channels. Otherwise startColor keeps its default.
    if (fingerPaints_) smudging.startColor = ValuesOfTargets(view, ForegroundValue);
    // At least 28 dabs to a diameter put those of a 56 pixel brush no more than 2 pixels apart.
    // The square root below then raises the flow of each: a strength of 50 gives 255 * 0.707, or
    // 180, where a plain share would give 128. The ends stay at 0 and 255.
    plan.dabs.leastDabsPerDiameter = kSmudgesPerDiameter;
    // With so many dabs a plain share would be gone before the smear could be seen.
    plan.dabs.flow = static_cast<uint8_t>(std::lround(255 * std::sqrt(GetStrength().value() / 100.0)));
    // The function is mutable because it completes its own copy of smudging: pickUp needs the
    // canvas, which isn't there yet while the stroke is planned.
    plan.makePainter = [smudging, image = view.Document().ImageData(),
                        merges = samplesMerged](const StrokeCanvas& canvas) mutable {
      // Merged pixels are asked for only within the rectangle, at each call. The canvas is copied
      // into this function, so it doesn't refer to a parameter that is gone once the painter has
      // been made.
      smudging.pickUp = [=](const LongRect& rect) {
        return ChannelsFor(canvas, merges ? image->GetMergedChannels(rect) : image->GetChannels(),
                           image->LayerChannelMask());
      };
      return NewSmudgePainter(canvas, smudging);
    };
  }

  bool fingerPaints_ = false;
};

class TFocusTool : public TMixingTool {
public:
  using TMixingTool::TMixingTool;

  void BindOptions(Form& form) override {
    TMixingTool::BindOptions(form);
    BindRelatedTools(form, {ToolId::kBlur, ToolId::kSharpen});
  }

private:
  // What a derived tool supplies for its stroke, since PlanStroke is final. The diameter is in
  // fixed-point pixels.
  virtual Kernel KernelFor(Fixed diameter) const = 0;

  void PlanStroke(TImageView& view, const TMouseSampleReader&, StrokePlan& plan) final {
    const Kernel kernel = KernelFor(IntToFixed(plan.dabs.diameter));
    // PlanBlending runs here, as the function is made and not when it is called, so its check and
    // its change to the transparency take effect while the stroke is still being planned.
    plan.makePainter = [kernel, mode = PlanBlending(view, plan), image = view.Document().ImageData(),
                        merges = samplesMerged](const StrokeCanvas& canvas) {
      // Without merging, the filter reads canvas.before and not the live pixels, so overlapping
      // dabs don't filter again what the stroke has already changed.
      const PaintSource sharp =
          merges ? ImageSource(canvas, *image, kMergedLayer) : FixedSource(canvas.before);
      return NewCoveragePainter(canvas, mode, FilteredSource(canvas, sharp, kernel));
    };
  }
};

class TBlurTool final : public TFocusTool {
public:
  TBlurTool()
      : TFocusTool(
            {.id = ToolId::kBlur,
             .code = "blur"_code,
             .version = 4,
             .name = kTextBlurTool,
             .hint = kTextBlurHint,
             .icon = kIconBlurTool,
             .cursor = kCursorBlur,
             .options = kViewFocusOptions,
             .controlGivesPointer = true},
            Retouching(ToolId::kSharpen),
            {.command = kCmdBlurStroke, .operation = kTextBlurring, .brush = 8, .stylus = kPressureOnly}) {}

  // The base decides first. Only if it has kept this tool does Alt bring the sharpen tool instead.
  TTool& GetEffectiveTool(const ModifierState& keys) override {
    TTool& tool = TFocusTool::GetEffectiveTool(keys);
    return &tool == this && keys.option ? OrElseThis(ToolId::kSharpen) : tool;
  }

private:
  // A brush of 80 pixels blurs with a radius of 10. Below 8 pixels the radius stays at 1.
  Kernel KernelFor(Fixed diameter) const override {
    return GaussianKernel({std::max(kFixedOne, diameter / kDiametersPerBlurRadius)});
  }

  void ExchangeSettings(FieldExchange& fields) override {
    TFocusTool::ExchangeSettings(fields);
    fields.Boolean(samplesMerged);
  }
};

class TSharpenTool final : public TFocusTool {
public:
  TSharpenTool()
      : TFocusTool({.id = ToolId::kSharpen,
                    .code = "shar"_code,
                    .version = 3,
                    .name = kTextSharpenTool,
                    .hint = kTextSharpenHint,
                    .icon = kIconSharpenTool,
                    .cursor = kCursorSharpen,
                    .options = kViewFocusOptions,
                    .controlGivesPointer = true},
                   Retouching(),
                   {.command = kCmdSharpenStroke,
                    .operation = kTextSharpening,
                    .brush = 8,
                    .stylus = kPressureOnly}) {}

private:
  // A brush of 240 pixels gives a radius of 10, and one of 24 or less gives 1.
  Kernel KernelFor(Fixed diameter) const override {
    return UnsharpMaskKernel({std::max(kFixedOne, diameter / kDiametersPerSharpenRadius)}, {});
  }
};

// Its blend mode does all the work. Alt gives its partner.
class TToningTool final : public TBrushTool {
public:
  TToningTool(const ToolDescription& tool, const BlendingDescription& blending, CommandNumber command,
              ListItem operation)
      : TBrushTool(tool, blending,
                   {.command = command, .operation = operation, .brush = 10, .stylus = kPressureOnly}),
        partner_(blending.partner) {}

  TTool& GetEffectiveTool(const ModifierState& keys) override {
    TTool& tool = TBrushTool::GetEffectiveTool(keys);
    return &tool == this && keys.option && partner_ ? OrElseThis(*partner_) : tool;
  }

  void BindOptions(Form& form) override {
    TBrushTool::BindOptions(form);
    // The pop-up offers all three, while Alt changes only between the two that are partners.
    BindRelatedTools(form, {ToolId::kDodge, ToolId::kBurn, ToolId::kSponge});
  }

private:
  void PlanStroke(TImageView& view, const TMouseSampleReader&, StrokePlan& plan) override {
    CheckModeAllowsPainting(view);
    plan.makePainter = [mode = GetBlendMode()](const StrokeCanvas& canvas) {
      // The compositor passes over a source of black or white.
      ChannelValues grey;
      grey.fill(128);
      return NewCoveragePainter(canvas, mode, ColorSource(canvas, grey));
    };
  }

  std::optional<ToolId> partner_;
};

// Dodge and burn name each other as partner, so Alt leads from either to the other. The sponge's
// description leaves that field empty, and Alt has no such effect on it.
void InstallToningTools(Features& features) {
  AddTool<TToningTool>(features,
                       ToolDescription{.id = ToolId::kDodge,
                                       .code = "dodg"_code,
                                       .version = 3,
                                       .name = kTextDodgeTool,
                                       .hint = kTextDodgeHint,
                                       .icon = kIconDodgeTool,
                                       .cursor = kCursorDodge,
                                       .options = kViewToningOptions,
                                       .controlGivesPointer = true},
                       BlendingDescription{BlendModeMenu::kDodge, BlendMode::kDodgeMidtones,
                                           StrengthKind::kExposure, 50, ToolId::kBurn},
                       kCmdDodgeStroke, kTextLightening);
  AddTool<TToningTool>(features,
                       ToolDescription{.id = ToolId::kBurn,
                                       .code = "burn"_code,
                                       .version = 3,
                                       .name = kTextBurnTool,
                                       .hint = kTextBurnHint,
                                       .icon = kIconBurnTool,
                                       .cursor = kCursorBurn,
                                       .options = kViewToningOptions,
                                       .controlGivesPointer = true},
                       BlendingDescription{BlendModeMenu::kBurn, BlendMode::kBurnMidtones,
                                           StrengthKind::kExposure, 50, ToolId::kDodge},
                       kCmdBurnStroke, kTextDarkening);
  AddTool<TToningTool>(
      features,
      ToolDescription{.id = ToolId::kSponge,
                      .code = "dsat"_code,
                      .version = 3,
                      .name = kTextSpongeTool,
                      .hint = kTextSpongeHint,
                      .icon = kIconSpongeTool,
                      .cursor = kCursorSponge,
                      .options = kViewSpongeOptions,
                      .controlGivesPointer = true},
      BlendingDescription{BlendModeMenu::kSponge, BlendMode::kDesaturate, StrengthKind::kPressure, 50},
      kCmdSpongeStroke, kTextSponging);
}

}  // namespace

void InstallRetouchingTools(Features& features) {
  AddTool<TSmudgeTool>(features);
  AddTool<TBlurTool>(features);
  AddTool<TSharpenTool>(features);
  InstallToningTools(features);
}
