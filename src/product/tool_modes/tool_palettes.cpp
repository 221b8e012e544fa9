/*
 * Sets up the selection palette and the bucket's palette, and keeps both in step with the tool in
 * hand. The selection palette holds no state of its own: its two controls read the current mode
 * and the commands that are on, and write back through SelectProductToolMode and the menu
 * commands. It is refreshed whenever the menus are set up, while the bucket's palette follows
 * signals for the tool, the photo and the paint colour. Showing or hiding the selection palette
 * also changes the tool.
 */
#include "product/tool_modes/tool_palettes.h"

#include <algorithm>
#include <memory>

#include "codes/product/tips.h"
#include "codes/product/tool_modes.h"
#include "codes/tools/fill.h"
#include "commands/selection/selection_change.h"
#include "document/image/paint_colors.h"
#include "document/view/image_view.h"
#include "document/view/view_hooks.h"
#include "framework/application/application_base.h"
#include "framework/dialogs/form.h"
#include "framework/palettes/palette_manager.h"
#include "framework/views/view_registry.h"
#include "framework/windows/window_list.h"
#include "paint/brushes/paint_color_field.h"
#include "product/controller/product_hooks.h"
#include "product/tool_modes/selection_modes.h"
#include "tools/base/tool_box.h"
#include "tools/palette/tool_panel.h"

namespace {

// As their radio buttons follow one another.
constexpr CommandNumber kSelectionButtons[] = {kCmdSelectAnew, kCmdMoveSelected, kCmdAddToSelection,
                                               kCmdTakeFromSelection};

class TSelectionPanel final : public TPalettePanel {
public:
  using TPalettePanel::TPalettePanel;

  void DoPostCreate() override {
    TPalettePanel::DoPostCreate();
    form_ = std::make_unique<Form>(*this);
    form_->Choice("Tool"_code, {ShownMode, ChooseMode});
    // With the magnifier, for example, none of the four commands is on. ShownButton then falls
    // back to position 0, and disabling the control keeps that from passing for a real choice.
    form_->Choice("oper"_code, {ShownButton, PressButton}).EnabledIf([] {
      return ActiveImageView() && std::ranges::any_of(kSelectionButtons, IsSelectionButtonOn);
    });
  }

  void UpdateSelectionButtons() {
    // The menus are set up whether or not the palette is visible, hence the test before the form
    // is touched.
    if (IsPanelShown() && !PosedWindow()) form_->Refresh();
  }

  void PanelShownChanged() override {
    if (IsPanelShown()) {
      // The tool is taken before the refresh, so that the controls show the new one.
      if (ActiveImageView()) TakeSelectionTool();
      return UpdateSelectionButtons();
    }
    // Nothing would show any longer that the tool adds or takes away.
    if (ActiveImageView() && Tools().Current().IsSelectionTool()) SetCurrentTool(ToolId::kDefault);
  }

private:
  // The list has no polygon.
  static int ShownMode() { return std::max(static_cast<int>(CurrentProductToolMode()) - 1, 0); }

  static void ChooseMode(int position) {
    const ProductToolMode mode{position + 1};
    const bool selects = mode != ProductToolMode::kPointer;
    // The forced option is read here, before the call, because taking another tool clears it. With
    // Add in force, a change of shape passes kAdd along and it is stored again afterwards. The
    // pointer has nothing to combine, so it goes with kNew.
    SelectProductToolMode(
        mode, selects ? ForcedSelectionMode().value_or(SelectionMode::kNew) : SelectionMode::kNew);
    if (mode == ProductToolMode::kDotToDot) PostTip(kTipDotToDot);
  }

  static int ShownButton() {
    const auto found = std::ranges::find_if(kSelectionButtons, IsSelectionButtonOn);
    // The index is the radio position, so Take Away gives 3.
    return found == std::end(kSelectionButtons) ? 0 : static_cast<int>(found - kSelectionButtons);
  }

  // Goes by way of the menu command, so a press here does the same as the command itself, its tip
  // included.
  static void PressButton(int position) { Application().DispatchMenuCommand(kSelectionButtons[position]); }

  std::unique_ptr<Form> form_;
};

class TBucketPanel final : public TToolPanel {
public:
  using TToolPanel::TToolPanel;

  void DoPostCreate() override {
    TToolPanel::DoPostCreate();
    form_ = std::make_unique<Form>(*this);
    BindPaintColor(*form_);
  }

  // Needs the form that DoPostCreate makes.
  void ShowPaintColor() { form_->Refresh(); }

private:
  bool IsNeededBy(const TTool& tool) const override { return tool.Id() == ToolId::kBucket; }

  std::unique_ptr<Form> form_;
};

void CloseToolPalette() {
  for (const FourCharCode panel : {"brsh"_code, "bckt"_code}) Palettes().FindPanelById(panel)->HidePanel();
  const ToolId tool = Tools().Current().Id();
  // Only these three tools count as having brought up the options palette; with another tool in
  // hand it stays as it is.
  const bool broughtOptions =
      tool == ToolId::kLine || tool == ToolId::kPolygonLasso || tool == ToolId::kEdgeLasso;
  if (broughtOptions) Palettes().FindPanelById("opts"_code)->HidePanel();
}

}  // namespace

void InstallToolPalettes(Features& features) {
  RegisterClass<TSelectionPanel>("TSelectionPanel");
  auto& selection = AddPanel<TSelectionPanel>(features, {.view = kViewSelectionPanel,
                                                         .title = kTextSelectionPanel,
                                                         .command = kCmdShowSelectionPanel,
                                                         .section = "qlst"_code,
                                                         .sectionVersion = 2});
  features.Listen(Application().Hooks().menusSetUp, [&] { selection.UpdateSelectionButtons(); });
  // Hiding it also puts a selecting tool away, through PanelShownChanged.
  features.Listen(GetProductHooks().activityBegun, [&] { selection.HidePanel(); });

  RegisterClass<TBucketPanel>("TBucketPanel");
  auto& bucket = AddPanel<TBucketPanel>(features, {.view = kViewBucketPanel, .title = kTextBucketTool});
  features.Listen(Tools().toolChosen, [&] { bucket.FollowToolChoice(); });
  features.Listen(GetImageViewSignals().activeViewChanged, [&] { bucket.FollowPhoto(); });
  features.Listen(PaintColors().changed, [&] { bucket.ShowPaintColor(); });

  features.Listen(GetProductHooks().toolPaletteUnwanted, CloseToolPalette);
}
