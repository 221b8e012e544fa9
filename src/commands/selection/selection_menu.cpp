/*
 * Connects the selection commands to menus and buttons, with tests for when they are enabled and
 * handlers that post them. Those that ask for an amount share one table, kModifiers, which drives
 * their dialogs, their limits and the storing of what was typed. The amounts live in one
 * SelectionAmounts record: a dialog reads and writes its member there, and the handler then makes
 * the command from it.
 */
#include "commands/selection/selection_menu.h"

#include <algorithm>

#include "codes/commands/fill.h"
#include "codes/commands/selection.h"
#include "codes/product/buttons.h"
#include "commands/base/photo_scale.h"
#include "commands/selection/float_selection.h"
#include "commands/selection/modify_selection.h"
#include "commands/selection/selection_commands.h"
#include "document/image/image_document.h"
#include "document/view/photo_commands.h"
#include "framework/application/application_base.h"
#include "framework/dialogs/form.h"

namespace {

// One row for a command with an amount dialog. The member pointer says which amount belongs to it,
// so the code that runs dialogs and stores amounts needs no case for a particular command.
struct Modifier {
  enum class Limit { kFixed, kGrowsWithPhoto };

  CommandNumber command;
  ViewNumber dialog;
  FourCharCode position;
  FourCharCode field;
  int32_t SelectionAmounts::*amount;
  int largest;
  Limit limit;
  std::unique_ptr<TImageCommand> (*newCommand)(TImageView&, int);

  // A largest amount of 16 becomes 48 at a photo scale of 3. A fixed limit ignores the scale.
  int LargestAt(int photoScale) const { return limit == Limit::kFixed ? largest : largest * photoScale; }
};

// In the order of the preferences.
constexpr Modifier kModifiers[] = {
    {kCmdBorderSelection, kViewBorderSelection, "sbdL"_code, "wide"_code, &SelectionAmounts::borderWidth, 64,
     Modifier::Limit::kFixed, NewBorderSelectionCommand},
    {kCmdFeatherSelection, kViewFeatherSelection, "feaL"_code, "rad "_code, &SelectionAmounts::featherRadius,
     250, Modifier::Limit::kFixed, NewFeatherSelectionCommand},
    {kCmdSmoothSelection, kViewSmoothSelection, "smoL"_code, "rad "_code, &SelectionAmounts::smoothRadius, 16,
     Modifier::Limit::kGrowsWithPhoto, NewSmoothSelectionCommand},
    {kCmdExpandSelection, kViewExpandSelection, "expL"_code, "wide"_code, &SelectionAmounts::expandAmount, 16,
     Modifier::Limit::kGrowsWithPhoto, NewExpandSelectionCommand},
    {kCmdContractSelection, kViewContractSelection, "cntL"_code, "wide"_code,
     &SelectionAmounts::contractAmount, 16, Modifier::Limit::kGrowsWithPhoto, NewContractSelectionCommand},
};

CommandState IsAnythingSelected(const ViewMenuState& state) {
  return CommandState(true).Unless(!state.hasSelection, kAlertNeedsSelection);
}

CommandState IsOnlyPartSelected(const ViewMenuState& state) {
  return IsAnythingSelected(state).Unless(state.document.Selection().SelectsEverything(),
                                          kAlertEverythingSelected);
}

CommandState CanDeselect(const ViewMenuState& state) {
  return CommandState(true).Unless(!state.hasSelection, kDoneAlready);
}

// Cancel fails silently.
void RunAmountDialog(const Modifier& modifier, int32_t& remembered, int largest, TSettingsRecord& position) {
  // An amount remembered from a larger photo may exceed the limit of this one: 48 comes up as 16
  // where the scale is 1. The dialog works on this copy.
  int32_t amount = std::min(remembered, largest);
  Form form(modifier.dialog);
  form.Number(modifier.field, amount, {.range = {1, largest}});
  // A cancelled form leaves by failing, so the old amount stays and the caller does not get to
  // post a command.
  form.Run(position);
  remembered = amount;
}

void InstallModifiers(Features& features) {
  auto& amounts = features.Remember<SelectionAmounts>("sele"_code, 8);
  for (const Modifier& modifier : kModifiers) {
    auto& position = features.Section<TSettingsRecord>(modifier.position);
    // A border can be made along the outline of a full selection too. The other modifiers need a
    // part that is not selected.
    const auto when = modifier.command == kCmdBorderSelection ? IsAnythingSelected : IsOnlyPartSelected;
    // The handler outlives this call. It can capture by reference because kModifiers is static,
    // and `amounts` and `position` are themselves references to records obtained from `features`.
    PhotoCommandsOf(features).Add(modifier.command, when, [&](const ViewMenuState& state) {
      // Worked out when the command is chosen, since the limit depends on the photo of that
      // moment.
      const int largest = modifier.LargestAt(PhotoScale(state.document.GetBounds().Size()));
      RunAmountDialog(modifier, amounts.*modifier.amount, largest, position);
      PostEvent(modifier.newCommand(state.view, amounts.*modifier.amount));
    });
  }
}

// One command with two names. The text goes by the same flag as FloatOrSetDown, so the menu tells
// which of the two will happen.
CommandState FloatState(const ViewMenuState& state) {
  return CommandState(state.depth != 16 && state.canEditTarget)
      .Unless(!state.hasSelection, kAlertNeedsSelection)
      .Text(state.floatingHasExactTargets ? kTextSetDown : kTextFloat);
}

// With Alt it cuts instead of copying, or leaves a copy behind instead of setting down.
void FloatOrSetDown(const ViewMenuState& state) {
  const bool withAlt = Application().AltDownAtCommand();
  // The flag asks for exact targets, not merely for something that floats. Without them the
  // command lifts, whatever else the selection is.
  if (!state.floatingHasExactTargets) {
    PostEvent(
        NewFloatSelectionCommand(kCmdFloatSelection, state.view, withAlt ? Lifting::kCut : Lifting::kCopy));
  } else if (withAlt) {
    PostEvent(NewFloatSelectionCommand(kCmdFloatCopy, state.view, Lifting::kCopy));
  } else {
    PostEvent(NewLayerCommand(state.document, OffCanvas::kKeep));
  }
}

}  // namespace

void SelectionAmounts::Exchange(FieldExchange& fields) {
  fields.Short(defringeWidth, 1, kWidestDefringe);
  // The fields are exchanged in the order of the table, so moving a row of kModifiers changes
  // which stored value goes to which amount.
  for (const Modifier& modifier : kModifiers) {
    // No photo is known here, so the limit is that of the largest scale. RunAmountDialog later
    // cuts the amount to the photo at hand.
    fields.Short(this->*modifier.amount, 1, modifier.LargestAt(kLargestPhotoScale));
  }
}

void InstallSelectionCommands(Features& features) {
  PhotoCommands& commands = PhotoCommandsOf(features);
  commands.Add(
      kCmdSelectAll, [](const ViewMenuState& state) { return state.depth != 16; },
      [](const ViewMenuState& state) { PostEvent(NewSelectAllCommand(state.view)); });
  commands.Add(kCmdDeselect, CanDeselect,
               [](const ViewMenuState& state) { PostDeselectCommand(state.view); });
  commands.Add(kCmdInverseSelection, IsOnlyPartSelected,
               [](const ViewMenuState& state) { PostEvent(NewInverseSelectionCommand(state.view)); });
  commands.Add(kCmdFloatOrSetDown, FloatState, FloatOrSetDown);
  commands.Alias(kButtonEverything, kCmdSelectAll);
  commands.Alias(kButtonWholePhoto, kCmdSelectAll);
  commands.Alias(kButtonNothing, kCmdDeselect);
  commands.Alias(kButtonSelectNothing, kCmdDeselect);
  commands.Alias(kButtonSwap, kCmdInverseSelection);
  commands.Alias(kButtonSmooth, kCmdSmoothSelection);
  InstallModifiers(features);
}
