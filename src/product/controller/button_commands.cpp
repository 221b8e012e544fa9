/*
 * Takes a button from the press to its command, or to a word on why it cannot run. RowOfButton
 * supplies what is special about the button, and CommandMeantBy the command. PerformButton may
 * first end a running operation, then brings the menus up to date, and either dispatches the
 * command or leaves the answer to TellWhyGreyed. MirrorCommandState uses the same rows for the
 * look of the button, so what is dimmed there and what stays silent here agree.
 */
#include "product/controller/button_commands.h"

#include <algorithm>

#include "codes/commands/fill.h"
#include "codes/product/buttons.h"
#include "codes/product/controller.h"
#include "codes/product/tips.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/view_menu_state.h"
#include "foundation/failure_report.h"
#include "framework/application/application_base.h"
#include "framework/features/command_table.h"
#include "framework/features/installed_commands.h"
#include "framework/menus/menu_commands.h"
#include "framework/palettes/palette_manager.h"
#include "framework/views/modal_view_handler.h"
#include "framework/windows/alert.h"
#include "product/controller/product_hooks.h"
#include "product/tool_modes/selection_modes.h"
#include "tools/base/tool_box.h"

namespace {

// The defaults also serve buttons that are not in the table: no tip, the general alert when no
// photo is open, and no dimming.
struct ButtonRow {
  ButtonNumber button;
  TipNumber tip = 0;  // once it has done its work
  AlertNumber withoutPhoto = kAlertNoPhotoToChange;
  TipNumber tipWhenGreyed = 0;   // in place of the reason
  bool waitsForItsTurn = false;  // it is dimmed until then
};

// The first match counts, so a second row for the same button would have no effect.
constexpr ButtonRow kButtonRows[] = {
    {.button = kButtonUndo, .waitsForItsTurn = true},
    {.button = kButtonAccept, .waitsForItsTurn = true},
    {.button = kButtonGiveUp, .waitsForItsTurn = true},
    {.button = kButtonZoomOut, .tipWhenGreyed = kTipNoMoreZoom},

    {kButtonTurnByHand, kTipTurnByHand},
    {kButtonTrim, kTipTrim},
    {kButtonResize, kTipResize},
    {kButtonStretch, kTipResize},
    {kButtonDistort, kTipDistort},
    {kButtonPerspective, kTipPerspective},
    {kButtonScreenSize, kTipScreenSize},
    {kButtonFixAutomatically, kTipCorrected},
    {kButtonDotToDot, kTipDotToDot},
    {kButtonAlongEdges, kTipAlongEdges},
    {kButtonByColor, kTipByColor},
    {kButtonPaste, kTipPasted},
    {kButtonFillWithPattern, kTipHappyWithIt},

    {.button = kButtonPrint, .withoutPhoto = kAlertNoPhotoToShare},
    {.button = kButtonPrintAtOnce, .withoutPhoto = kAlertNoPhotoToShare},
    {.button = kButtonPageSetup, .withoutPhoto = kAlertNoPhotoToShare},
    {.button = kButtonSeveralOnSheet, .withoutPhoto = kAlertNoPhotoToShare},
    {.button = kButtonPutInTray, .withoutPhoto = kAlertNoPhotoToShare},
    {.button = kButtonSave, .withoutPhoto = kAlertNoPhotoToShare},
};

ButtonRow RowOfButton(ButtonNumber button) {
  const auto found = std::ranges::find(kButtonRows, button, &ButtonRow::button);
  return found == std::end(kButtonRows) ? ButtonRow{button} : *found;
}

// The state is invalidated first, so that the update does not keep an answer from before an
// operation ended.
bool MayRunNow(CommandNumber command) {
  InvalidateMenuState();
  Application().UpdateMenusIfStale();
  return IsCommandEnabled(command);
}

// A trim frame greys the menus. Whoever presses a button has changed their mind.
void MakeWayFor(CommandNumber command) {
  TModalViewHandler* operation = RunningOperation();
  // The operation ends only if it refuses the command, the command is greyed, and no other reason
  // is known. With a reason of its own the command would stay greyed, and the user's frame would
  // be lost for nothing. MayRunNow stands before the question for the reason, because it refreshes
  // the menus.
  if (operation && operation->AnswerTo(command) == Meanwhile::kRefuse && !MayRunNow(command) &&
      WhyCommandIsGreyed(command) == 0)
    operation->EndFirst();
}

void TellWhyGreyed(const ButtonRow& row, CommandNumber command) {
  // Such a button is dimmed already, so a press gets no message.
  if (row.waitsForItsTurn) return;
  const TImageView* view = ActiveImageView();
  const AlertNumber why = WhyCommandIsGreyed(command);
  if (!view) return AlertNotice(row.withoutPhoto);
  // If showTip answers false, the reason follows after all.
  if (row.tipWhenGreyed != 0 && GetProductHooks().showTip(row.tipWhenGreyed)) return;
  const auto whyHidden = WhyTargetCannotBeEdited(*view);
  // The command's own reason goes first. What is wrong with the target is told only when there is
  // none.
  if (why == 0 && whyHidden) return ReportFailure(Failure(*whyHidden));
  // kDoneAlready stays silent, and 0 becomes the general alert.
  if (why != kDoneAlready) AlertNotice(why != 0 ? why : kAlertNotForThisPhoto, {view->Document().GetTitle()});
}

// The panel may lie there from before, with the pointer in hand. It is not to vanish then.
bool MeansToSelect(ButtonNumber button) {
  // If the panel is hidden, or a selection tool is in hand already, this is false and the button
  // runs its command as usual.
  if (button != kButtonSelectionTools || !ActiveImageView()) return false;
  const TPalettePanel* panel = Palettes().FindPanelById("qlst"_code);
  return panel && panel->IsPanelShown() && !Tools().Current().IsSelectionTool();
}

// Answers false so that it can end an || chain, as in RequirePhoto.
bool Refuse(AlertNumber reason) {
  AlertNotice(reason);
  return false;
}

}  // namespace

bool ButtonWorks(ButtonNumber button) {
  // Those that wait for their turn count as working even while their command is not installed.
  return IsCommandInstalled(button) || RowOfButton(button).waitsForItsTurn;
}

bool PerformButton(ButtonNumber button, WithTip tip) {
  const ButtonRow row = RowOfButton(button);
  const CommandNumber command = CommandMeantBy(button);
  // Skipped for buttons such as kButtonAccept and kButtonGiveUp, so that pressing them does not
  // end the operation from here.
  if (!row.waitsForItsTurn) MakeWayFor(command);
  // Asked after MakeWayFor, since ending an operation can change what is enabled.
  if (!MayRunNow(command)) {
    TellWhyGreyed(row, command);
    return false;
  }
  if (!row.waitsForItsTurn) GetProductHooks().toolPaletteUnwanted.Emit();
  // Has to come before the dispatch, which would run the panel's command. No tip is posted on this
  // way.
  if (MeansToSelect(button)) {
    TakeSelectionTool();
    return true;
  }
  if (!Application().DispatchMenuCommand(command)) return false;
  // A paste earns its tip only if an operation is running afterwards. For other tips this is true.
  const bool applies = row.tip != kTipPasted || RunningOperation();  // there was room for another layer
  if (tip == WithTip::kYes && row.tip != 0 && applies) PostTip(row.tip);
  return true;
}

void MirrorCommandState(PageButton& button) {
  // A button that starts an activity keeps the look it was given.
  if (button.startsActivity) return;
  const CommandNumber command = CommandMeantBy(button.number);
  // Other greyed commands leave their button undimmed, so that it can be pressed and PerformButton
  // can tell why.
  button.dimmed = RowOfButton(button.number).waitsForItsTurn && !IsCommandEnabled(command);
  button.lit = IsCommandChecked(command);
}

bool RequirePhoto() {
  return ActiveImageView() || Refuse(kAlertNoPhotoToChange);
}

bool RequireSelection() {
  // The && keeps the view from being used when it is null, and lets one alert at most appear.
  return RequirePhoto() &&
         (ActiveImageView()->Document().Selection().HasSelection() || Refuse(kAlertNeedsSelection));
}

void AdviseOrAlert(TipNumber tip, AlertNumber alert) {
  if (!GetProductHooks().showTip(tip)) AlertNotice(alert);
}
