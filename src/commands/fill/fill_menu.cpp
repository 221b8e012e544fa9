/*
 * Registers the clear, fill, stroke, pattern and snapshot commands with the photo commands,
 * pairing command numbers with a check on the menu state and an action. The clear, fill and stroke
 * checks and the Backspace handler share CanFill, so 16-bit photos and targets that cannot be
 * edited are refused in one place. What the dialogs remember lives in Features and reaches the
 * actions by reference.
 */
#include "commands/fill/fill_menu.h"

#include "codes/commands/fill.h"
#include "codes/product/buttons.h"
#include "commands/fill/earlier_images.h"
#include "commands/fill/fill_commands.h"
#include "commands/fill/fill_dialogs.h"
#include "commands/fill/pattern.h"
#include "commands/fill/pattern_fields.h"
#include "commands/selection/clear.h"
#include "document/image/image_document.h"
#include "document/view/photo_commands.h"
#include "framework/dialogs/settings_record.h"
#include "platform/input.h"

namespace {

bool CanFill(const ViewMenuState& state) {
  return state.depth != 16 && state.canEditTarget;
}

CommandState CanClear(const ViewMenuState& state) {
  return CommandState(CanFill(state)).Unless(!state.hasSelection, kAlertNeedsSelection);
}

CommandState CanStroke(const ViewMenuState& state) {
  // Without a selection, the target's transparency can supply the outline, provided that the
  // layer's colours are the target.
  const bool hasOutline = state.hasSelection || (state.targetsLayerColors && state.targetHasTransparency);
  // A selection that exists but is empty disables the command, although hasOutline is true for it.
  return CommandState(CanFill(state) &&
                      !(state.hasSelection && state.document.Selection().IsSelectionEmpty()))
      .Unless(!hasOutline, kAlertNeedsSelection);
}

bool HandleBackspace(const platform::KeyEvent& key, TImageView& view) {
  if (key.key != platform::Key::kBackspace || key.action != platform::KeyEvent::Action::kDown) return false;
  const ViewMenuState state = MenuStateOf(view);
  if (!CanFill(state)) return false;
  // Alt is tested before Shift, so both together fill with the foreground colour.
  if (key.modifiers.alt) {
    FillSelectionWithForeground(view);
  } else if (key.modifiers.shift) {
    PhotoCommandsOf(GetFeatures()).Offer(kCmdFill, CommandReach::kNoDialog, state);
  } else if (state.hasSelection) {
    PostClearCommand(view);
  } else {
    return false;
  }
  return true;
}

}  // namespace

void InstallFillCommands(Features& features) {
  RegisterPatternView();
  // The actions capture these references with [&], which binds to the objects themselves and not
  // to the local names. The objects must therefore live as long as the commands do.
  auto& memory = features.Remember<FillMemory>("fill"_code, 8);
  auto& fillPosition = features.Section<TSettingsRecord>("filL"_code);
  auto& strokePosition = features.Section<TSettingsRecord>("stkL"_code);

  PhotoCommands& commands = PhotoCommandsOf(features);
  commands.Add(kCmdClear, CanClear, [](const ViewMenuState& state) { PostClearCommand(state.view); });
  commands.Add(kCmdFill, CanFill,
               [&](const ViewMenuState& state) { RunFillDialog(state.view, memory, fillPosition); });
  commands.Add(kCmdStroke, CanStroke,
               [&](const ViewMenuState& state) { RunStrokeDialog(state.view, memory, strokePosition); });
  // Both numbers post the same command, which carries kCmdDefinePattern as its own number.
  for (const CommandNumber number : {kCmdDefinePattern, kCmdUseAsPattern}) {
    commands.Add(
        number, [](const ViewMenuState& state) { return state.isRectangleSelected; },
        [](const ViewMenuState& state) { PostEvent(NewDefinePatternCommand(state.view)); });
  }
  commands.Add(
      kCmdTakeSnapshot, [](const ViewMenuState& state) { return state.depth != 16; },
      [](const ViewMenuState& state) { PostEvent(NewTakeSnapshotCommand(state.view)); });
  commands.Alias(kButtonDelete, kCmdClear);
  commands.Alias(kButtonFill, kCmdFill);
  commands.Alias(kButtonFillWithPattern, kCmdFill);
  commands.Alias(kButtonOutline, kCmdStroke);
  commands.AddKeys(HandleBackspace);
}
