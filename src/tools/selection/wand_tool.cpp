/*
 * Selects by color, either from a click or by extending the selection that exists. Both ways build
 * a mask source from the sampled image and the same options, and post it as a selection change.
 * The tolerance lives in an object shared through Features, while smoothing and the choice of
 * layers belong to the tool. Grow and Similar are menu commands that call the installed tool, so
 * they follow its current settings.
 */
#include "tools/selection/wand_tool.h"

#include "codes/tools/base.h"
#include "codes/tools/selection.h"
#include "commands/base/preconditions.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "foundation/progress/progress.h"
#include "framework/dialogs/form.h"
#include "pixels/masks/wand.h"
#include "shell/preferences/preferences_dialogs.h"
#include "shell/preferences_record.h"
#include "tools/base/sampled_image.h"
#include "tools/base/tool_box.h"
#include "tools/selection/selection_tools.h"

namespace {

constexpr int32_t kMaxTolerance = 255;
// Used by AddSimilar only; a click leaves trimPercent at its default.
constexpr int kTrimPercentOfSelection = 10;

class TMagicWandTool final : public TSelectionTool {
public:
  // The tolerance is kept by reference and must outlive the tool.
  explicit TMagicWandTool(WandTolerance& tolerance)
      : TSelectionTool({.id = ToolId::kWand,
                        .code = "wand"_code,
                        .version = 2,
                        .name = kTextWandTool,
                        .hint = kTextWandHint,
                        .icon = kIconWandTool,
                        .cursor = kCursorWand,
                        .preciseCursor = kCursorPrecise,
                        .options = kViewWandOptions}),
        tolerance_(tolerance) {}

  void MouseDown(TImageView& view, LongPoint point, const platform::MouseEvent& event) override {
    const LongPoint pixel = view.GetZoom().ViewToImagePoint(point);
    // A click beside the image removes the selection whatever keys are held, as there is no pixel
    // to start from.
    if (!view.Document().GetBounds().ContainsPoint(pixel)) return PostDropSelection(view);
    WithFailureMessage(kTextSelectingByColor, [&] {
      RejectSixteenBitOrBitmap(view);
      const TProgressTask task(kCmdWand);
      const int32_t radius = GetPreferences().toolOptionsChoice;
      // A negative inset enlarges the rectangle: with a radius of 2 the single pixel becomes 5 by
      // 5. At the corner pixel of the image, the intersection below leaves 3 by 3 of it.
      const LongRect seed = LongRect::At(pixel, {1, 1}).InsetByPoint({-radius, -radius});
      const MaskSourceRef source =
          NewWandMask(Sampled(view), seed.Intersect(view.Document().GetBounds()), Options());
      PostSelectionChange(kCmdWand, view, {GetSelectionModeForEvent(event, view), source});
    });
  }

  // Grow takes only pixels connected to the selection, while Similar searches without that
  // condition. The result is added, so nothing already selected is lost.
  void AddSimilar(CommandNumber number, TImageView& view) const {
    const TProgressTask task(number);
    WandOptions options = Options();
    options.trimPercent = kTrimPercentOfSelection;
    options.isContiguous = number == kCmdGrow;
    const SelectedArea area = view.Document().Selection().GetClippedSelection();
    // No mask stands for a solid area, in which the whole rectangle is selected. The pointer is
    // borrowed from area, which must therefore stay alive through the call below.
    const TPixelBuffer* mask = area.isSolid ? nullptr : area.mask.Get();
    PostSelectionChange(
        number, view,
        {SelectionMode::kAdd, NewSimilarMaskFromSelection(Sampled(view), area.rect, mask, options)});
  }

  void BindOptions(Form& form) override {
    form.Number("tolr"_code, tolerance_.levels, {.range = {0, kMaxTolerance}});
    form.Check("anti"_code, antiAlias_);
    form.Check("merg"_code, samplesMerged_);
  }

  void ResetSettings() override {
    // Assigns through the reference, so whoever shares the tolerance sees the reset too.
    tolerance_ = {};
    antiAlias_ = true;
    samplesMerged_ = false;
  }

private:
  void ExchangeSettings(FieldExchange& fields) override {
    fields.Short(tolerance_.levels, 0, kMaxTolerance);
    fields.Boolean(antiAlias_);
    fields.Boolean(samplesMerged_);
  }

  WandOptions Options() const {
    return {.tolerance = tolerance_.levels, .antiAlias = antiAlias_ ? AntiAlias::kYes : AntiAlias::kNo};
  }

  SampledImage Sampled(const TImageView& view) const {
    return SampledImageOf(view, samplesMerged_ ? SampledLayers::kMerged : SampledLayers::kTarget);
  }

  WandTolerance& tolerance_;
  bool antiAlias_ = true;
  bool samplesMerged_ = false;
};

// AddSimilar does not repeat these tests and relies on the command being disabled. When everything
// is selected, there is nothing left to add.
bool CanAddSimilar(const ViewMenuState& state) {
  return state.depth == 8 && state.hasSelection && !state.document.Selection().SelectsEverything();
}

}  // namespace

void InstallWand(Features& features) {
  const auto& wand = AddTool<TMagicWandTool>(features, features.Shared<WandTolerance>());
  for (const CommandNumber number : {kCmdGrow, kCmdSimilar}) {
    // The capture refers to the installed tool itself, not to the local name, so it outlasts this
    // function as long as the tool exists. The number is copied because the loop variable does not
    // last.
    PhotoCommandsOf(features).Add(number, CanAddSimilar, [&wand, number](const ViewMenuState& state) {
      wand.AddSimilar(number, state.view);
    });
  }
}
