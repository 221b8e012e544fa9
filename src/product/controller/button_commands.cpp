#include "product/controller/button_commands.h"

#include <algorithm>

#include "codes/color/adjustments.h"
#include "codes/commands/canvas.h"
#include "codes/commands/fill.h"
#include "codes/commands/resize.h"
#include "codes/commands/selection.h"
#include "codes/document/saving.h"
#include "codes/exchange.h"
#include "codes/filters.h"
#include "codes/framework.h"
#include "codes/product/buttons.h"
#include "codes/product/controller.h"
#include "codes/product/sources.h"
#include "codes/product/tips.h"
#include "codes/tools/move.h"
#include "codes/tools/navigation.h"
#include "codes/tools/selection.h"
#include "document/image/image_document.h"
#include "document/image/project_pages.h"
#include "document/saving/open_hooks.h"
#include "document/view/image_view.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"
#include "framework/features/installed_commands.h"
#include "framework/menus/menu_commands.h"
#include "framework/palettes/palette_manager.h"
#include "framework/windows/alert.h"
#include "product/controller/photo_operations.h"
#include "product/controller/product_hooks.h"
#include "product/tool_modes/selection_modes.h"
#include "shell/preferences/preferences_dialogs.h"
#include "tools/base/tool_box.h"
#include "tools/crop/crop_mode.h"
#include "tools/move/transform_mode.h"

namespace {

enum class Needs {
  kWhatItsCommandNeeds,
  kPhotoToShare,
  kPlainPhoto,  // no card, calendar or other project
  kSelection,
  kPartSelected,  // not all, and nothing floating
  kRoomForPhoto,
  kItsTurn,  // it is dimmed until then
};

struct ButtonRow {
  ButtonNumber button;
  CommandNumber command = button;
  Needs needs = Needs::kWhatItsCommandNeeds;
  TipNumber tip = 0;
  void (*perform)(TImageView&) = nullptr;  // in place of a command
};

void TakeMagnifier(TImageView&) {
  SetCurrentTool(ToolId::kZoom);
}

void BeginRectangle(TImageView&) {
  Application().DispatchMenuCommand(kCmdSelectRectangle);
  Application().DispatchMenuCommand(kCmdDeselect);
}

void TakeWand(TImageView&) {
  constexpr int kGuidedTolerance = 25;
  GetFeatures().Shared<WandTolerance>().levels = kGuidedTolerance;
  Application().DispatchMenuCommand(kCmdSelectByColor);
}

using enum Needs;

constexpr ButtonRow kButtonRows[] = {
    {kButtonOpen, kCmdOpen, kRoomForPhoto},
    {kButtonScan, kCmdFromScanner, kRoomForPhoto},
    {kButtonCamera, kCmdFromCamera, kRoomForPhoto},
    {.button = kButtonOneType, .needs = kRoomForPhoto},
    {.button = kButtonOtherDevice, .needs = kRoomForPhoto},
    {.button = kButtonOpenFromTray, .needs = kRoomForPhoto},
    {kButtonUndo, kCmdUndo, kItsTurn},
    {kButtonAccept, kCmdAcceptModalView, kItsTurn},
    {kButtonGiveUp, kCmdCancelModalView, kItsTurn},
    {.button = kButtonMagnifier, .perform = TakeMagnifier},
    {kButtonZoomOut, kCmdZoomOut},

    {kButtonTurnLeft, kCmdRotateLeft, kPlainPhoto},
    {kButtonTurnRight, kCmdRotateRight, kPlainPhoto},
    {kButtonMirror, kCmdFlipHorizontal, kPlainPhoto},
    {kButtonFlipOver, kCmdFlipVertical, kPlainPhoto},
    {.button = kButtonTurnByHand, .command = kCmdTurnByHand, .tip = kTipTurnByHand},
    {.button = kButtonTrim, .needs = kPlainPhoto, .tip = kTipTrim},
    {.button = kButtonResize, .tip = kTipResize},
    {.button = kButtonStretch, .command = kCmdStretch, .tip = kTipResize},
    {.button = kButtonDistort, .command = kCmdDistortByHand, .tip = kTipDistort},
    {.button = kButtonPerspective, .command = kCmdPerspective, .tip = kTipPerspective},
    {kButtonAddMargin, kCmdCanvasSize, kPlainPhoto},
    {kButtonChangeSize, kCmdImageSize},
    {.button = kButtonScreenSize, .tip = kTipScreenSize, .perform = ResizeForScreen},

    {.button = kButtonFixAutomatically, .command = kCmdAutomaticCorrection, .tip = kTipCorrected},
    {kButtonBrightness, kCmdBrightnessContrast},
    {kButtonBalance, kCmdColorBalance},
    {kButtonBlackAndWhite, kCmdBlackAndWhite},
    {kButtonNegative, kCmdNegative},
    {kButtonSoften, kCmdSoftenFilter},
    {kButtonRedEyes, kCmdRemoveRedEyeFilter, kSelection},

    {kButtonEverything, kCmdSelectAll},
    {kButtonWholePhoto, kCmdSelectAll},
    {kButtonNothing, kCmdDeselect, kSelection},
    {kButtonSelectNothing, kCmdDeselect, kSelection},
    {kButtonSwap, kCmdInverseSelection, kPartSelected},
    {kButtonSmooth, kCmdSmoothSelection, kSelection},
    {.button = kButtonRectangle, .perform = BeginRectangle},
    {.button = kButtonDotToDot, .tip = kTipDotToDot},
    {.button = kButtonAlongEdges, .tip = kTipAlongEdges},
    {.button = kButtonByColor, .tip = kTipByColor, .perform = TakeWand},

    {.button = kButtonPaste, .tip = kTipPasted},
    {kButtonDelete, kCmdClear, kSelection},
    {.button = kButtonCutOut, .needs = kPartSelected},
    {.button = kButtonSeeThrough, .perform = AskForOpacity},
    {kButtonFill, kCmdFill, kSelection},
    {.button = kButtonFillWithPattern, .command = kCmdFill, .tip = kTipHappyWithIt},
    {kButtonOutline, kCmdStroke, kSelection},
    {.button = kButtonColorBlend, .needs = kSelection},
    {.button = kButtonSoftEdge, .needs = kSelection},
    {.button = kButtonShadow, .needs = kSelection},

    {.button = kButtonPrint, .needs = kPhotoToShare},
    {.button = kButtonPrintAtOnce, .needs = kPhotoToShare},
    {.button = kButtonPageSetup, .needs = kPhotoToShare},
    {.button = kButtonSeveralOnSheet, .needs = kPhotoToShare},
    {.button = kButtonPutInTray, .needs = kPhotoToShare},
    {kButtonSave, kCmdSave, kPhotoToShare},
    {kButtonSaveCopy, kCmdSaveCopy},
    {kButtonSaveAsPdf, kCmdSaveCopyAsPdf},
    {kButtonSaveAsTiff, kCmdSaveCopyAsTiff},
};

// A feature that has installed the button's own number knows best what it means.
ButtonRow RowOfButton(ButtonNumber button) {
  const auto found = std::ranges::find(kButtonRows, button, &ButtonRow::button);
  ButtonRow row = found == std::end(kButtonRows) ? ButtonRow{button} : *found;
  if (IsCommandInstalled(button)) {
    row.command = button;
    row.perform = nullptr;
  }
  return row;
}

bool Refuse(AlertNumber reason, const ParamText& params = {}) {
  AlertNotice(reason, params);
  return false;
}

bool HasWhatItNeeds(const ButtonRow& row) {
  const TImageView* view = ActiveImageView();
  switch (row.needs) {
    case kPhotoToShare: return view || Refuse(kAlertNoPhotoToShare);
    case kPlainPhoto: return !view || !IsTemplateProject(view->Document()) || Refuse(kAlertNotForProjects);
    case kRoomForPhoto: return IsDocumentOpenAllowed() || Refuse(kAlertOnePhotoOnly);
    // What has handles counts as selected.
    case kSelection: return TTransformMode::Running() || RequireSelection();
    case kPartSelected: {
      if (!RequireSelection()) return false;
      const TSelection& selection = view->Document().Selection();
      return !(selection.HasFloatingImage() || selection.SelectsEverything()) ||
             Refuse(kAlertEverythingSelected);
    }
    default: return true;
  }
}

bool MayRunNow(CommandNumber command) {
  Application().MarkMenusStale();
  Application().UpdateMenusIfStale();
  return IsCommandEnabled(command);
}

bool ExplainWhyGreyed(const ButtonRow& row) {
  if (row.needs == kItsTurn || !RequirePhoto()) return false;
  const TImageView& view = *ActiveImageView();
  if (row.command == kCmdSave) return Refuse(kAlertSavedAlready, {view.Document().GetTitle()});
  if (row.command == kCmdZoomOut && GetProductHooks().showTip(kTipNoMoreZoom)) return false;
  return Refuse(kAlertNotForThisPhoto);
}

bool RunButtonRow(const ButtonRow& row) {
  // A trim frame greys nearly all commands. Whoever presses another button has changed their mind.
  if (TCropMode::Running() && (row.perform || !MayRunNow(row.command))) TCropMode::Running()->Cancel();
  if (!row.perform)
    return MayRunNow(row.command) ? Application().DispatchMenuCommand(row.command) : ExplainWhyGreyed(row);

  if (!RequirePhoto()) return false;
  if (TTransformMode::Running()) TTransformMode::Running()->Accept();
  Application().FlushPostedCommands();
  row.perform(*ActiveImageView());
  Application().PerformQueuedCommands();
  return true;
}

// The panel may lie there from before, with the pointer in hand. It is not to vanish then.
bool MeansToSelect(ButtonNumber button) {
  if (button != kButtonSelectionTools || !ActiveImageView()) return false;
  const TPalettePanel* panel = Palettes().FindPanelById("qlst"_code);
  return panel && panel->IsPanelShown() && !Tools().Current().IsSelectionTool();
}

}  // namespace

bool ButtonWorks(ButtonNumber button) {
  const ButtonRow row = RowOfButton(button);
  return row.perform || row.command != button || IsCommandInstalled(button) || row.needs == kItsTurn;
}

bool PerformButton(ButtonNumber button, WithTip tip) {
  const ButtonRow row = RowOfButton(button);
  if (!HasWhatItNeeds(row)) return false;
  if (row.needs != kItsTurn) GetProductHooks().toolPaletteUnwanted.Emit();
  if (MeansToSelect(button)) {
    TakeSelectionTool();
    return true;
  }
  if (!RunButtonRow(row)) return false;
  const bool applies = row.tip != kTipPasted || TTransformMode::Running();  // there was something to paste
  if (tip == WithTip::kYes && row.tip != 0 && applies) PostTip(row.tip);
  return true;
}

void MirrorCommandState(PageButton& button) {
  if (button.startsActivity) return;
  const ButtonRow row = RowOfButton(button.number);
  button.dimmed = row.needs == kItsTurn && !IsCommandEnabled(row.command);

  const ToolId tool = Tools().Current().Id();
  const TTransformMode* handles = TTransformMode::Running();
  const CommandNumber item = button.number == kButtonRectangle ? kCmdSelectRectangle
                             : button.number == kButtonByColor ? kCmdSelectByColor
                                                               : row.command;
  button.lit = (button.number == kButtonTrim && tool == ToolId::kCrop) ||
               (button.number == kButtonMagnifier && tool == ToolId::kZoom) ||
               IsSelectionButtonOn(row.command) ||
               (handles && &handles->Style() == FindTransformStyle(row.command)) ||
               std::ranges::any_of(Application().Menus().ItemsOf(item), &platform::MenuItem::checked);
}

bool RequirePhoto() {
  return ActiveImageView() || Refuse(kAlertNoPhotoToChange);
}

bool RequireSelection() {
  return RequirePhoto() &&
         (ActiveImageView()->Document().Selection().HasSelection() || Refuse(kAlertNeedsSelection));
}

void AdviseOrAlert(TipNumber tip, AlertNumber alert) {
  if (!GetProductHooks().showTip(tip)) AlertNotice(alert);
}
