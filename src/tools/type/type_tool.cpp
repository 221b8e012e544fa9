/*
 * Offers the type tool and the menu command Painted Lettering, which share one set of settings.
 * Both end in PlaceText: it fits the remembered lengths to the photo, runs the dialog, makes a
 * mask from the result and posts the command that pastes it. A click supplies the origin, while
 * the menu command has the text centred in the visible part. Cancelling the dialog fails, which
 * skips all later steps.
 */
#include "tools/type/type_tool.h"

#include <algorithm>
#include <optional>

#include "codes/tools/type.h"
#include "commands/base/photo_scale.h"
#include "commands/base/preconditions.h"
#include "commands/layers/layer_rules.h"
#include "commands/selection/selection_commands.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "framework/dialogs/settings_record.h"
#include "framework/windows/alert.h"
#include "tools/base/hit_tests.h"
#include "tools/base/tool_box.h"
#include "tools/type/text_mask.h"
#include "tools/type/type_dialog.h"
#include "tools/type/type_paste.h"

namespace {

constexpr double kTypePointsPerInch = 72;

// What is too large for the view begins in it.
RealPoint StartInMiddleOf(const LongRect& seen, const TMaskSource& letters) {
  // The letters must have been set at origin zero. If 600 pixels are seen and the ink is 200 wide
  // from -20, the origin becomes 200 + 20 past the view's edge. With ink wider than the view the
  // slack counts as 0, so its start stays visible.
  const LongRect ink = letters.GetSourceBounds();
  const LongPoint slack = seen.Size() - ink.Size();
  return ToRealPoint(seen.TopLeft() + LongPoint{std::max(slack.v / 2, 0), std::max(slack.h / 2, 0)} -
                     ink.TopLeft());
}

class TTypeTool final : public TTool {
public:
  TTypeTool(TypeSettings& settings, TSettingsRecord& dialogPosition)
      : TTool({.id = ToolId::kType,
               .code = "typT"_code,
               .version = 3,
               .name = kTextTypeTool,
               .hint = kTextTypeHint,
               .icon = kIconTypeTool,
               .cursor = kCursorType}),
        settings_(settings),
        dialogPosition_(dialogPosition) {}

  TTool& GetEffectiveTool(const ModifierState& keys) override {
    // A tool that the base class puts in for these keys goes first; only then do Command and
    // Option count, in that order.
    if (TTool& inherited = TTool::GetEffectiveTool(keys); &inherited != this) return inherited;
    return OrElseThis(keys.command ? ToolId::kPlainLasso : keys.option ? ToolId::kEyedropper : Id());
  }

  TTool& GetToolForView(TImageView& view, LongPoint point, const ModifierState& keys) override {
    // Inside a selection the pointer moves it, unless Shift is held.
    return !keys.shift && PointInSelection(view, point) ? OrElseThis(ToolId::kSelectionMover) : *this;
  }

  void MouseDown(TImageView& view, LongPoint point, const platform::MouseEvent&) override {
    WithFailureMessage(kTextPlacingType, [&] {
      CheckCanPaint(view);
      // With a selection, a click only drops it; text takes another click.
      if (view.Document().Selection().HasSelection()) return PostDeselectCommand(view);
      // On a whole pixel, so that the feet of the letters are sharp.
      PlaceText(view, ToRealPoint(view.GetZoom().ViewToImagePoint(point)));
    });
  }

  // Without an origin, in the middle of what is seen.
  void PlaceText(TImageView& view, std::optional<RealPoint> origin) {
    // 144 pixels per inch make 2 pixels per point.
    const double pixelsPerPoint = FixedToReal(view.Document().Resolution()) / kTypePointsPerInch;
    // Worked out anew at each call, since the dialog can change the unit it depends on.
    const auto scale = [&] {
      return LetteringScale(view.Document().GetBounds().Size(), settings_.inPoints ? pixelsPerPoint : 1);
    };
    const ImageMode mode = view.Document().Mode();
    const bool canSmooth = mode != ImageMode::kBitmap && mode != ImageMode::kIndexed;
    settings_.ScaleTo(scale());
    RunTypeDialog(settings_, pixelsPerPoint, canSmooth ? AntiAlias::kYes : AntiAlias::kNo, dialogPosition_);
    // Only noted, not applied: the lengths were just chosen for this photo, and scaling them again
    // would change them.
    settings_.scale = scale();

    // A copy, so that a photo without smooth edges does not switch smoothing off in the remembered
    // settings.
    TypeSettings used = settings_;
    used.antiAlias &= canSmooth;
    if (!origin)
      origin = StartInMiddleOf(view.VisibleImageRect(), *NewTextMaskSource(used, pixelsPerPoint, {}));
    PostEvent(NewTypePasteCommand(view, NewTextMaskSource(used, pixelsPerPoint, *origin)));
  }

private:
  TypeSettings& settings_;
  TSettingsRecord& dialogPosition_;
};

void PaintLettering(TTypeTool& tool, const ViewMenuState& state) {
  // Asked before the dialog opens, so that nobody types words that could not get a layer.
  if (!FindLetteringLayer(state.image) && !CanAddLayer(&state.view)) {
    ShowAlert(kAlertNoLayerForLettering);
    return;
  }
  tool.PlaceText(state.view, std::nullopt);
  // Reached only if the text was placed; after Cancel the current tool stays.
  SetCurrentTool(ToolId::kMove);
}

}  // namespace

// The menu handler refers to the tool long after this function has returned, so the tool must live
// as long as the command can be chosen.
void InstallTypeTool(Features& features) {
  auto& settings = features.Remember<TypeSettings>("type"_code, 5);
  auto& tool = AddTool<TTypeTool>(features, settings, features.Section<TSettingsRecord>("typL"_code));
  PhotoCommandsOf(features).Add(
      kCmdPaintedLettering, [](const ViewMenuState&) { return true; },
      [&](const ViewMenuState& state) { PaintLettering(tool, state); });
}
