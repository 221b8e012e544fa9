#include "commands/fill/fill_menu.h"

#include "codes/commands/fill.h"
#include "commands/fill/clear.h"
#include "commands/fill/fill_commands.h"
#include "document/view/photo_commands.h"
#include "platform/input.h"

namespace {

bool CanFill(const ViewMenuState& state) {
  return state.depth != 16 && state.canEditTarget;
}

bool CanClear(const ViewMenuState& state) {
  return CanFill(state) && state.hasSelection;
}

bool HandleBackspace(const platform::KeyEvent& key, TImageView& view) {
  if (key.key != platform::Key::kBackspace || key.action != platform::KeyEvent::Action::kDown) return false;
  const ViewMenuState state = MenuStateOf(view);
  if (!CanFill(state)) return false;
  if (key.modifiers.alt) {
    FillSelectionWithForeground(view);
  } else if (state.hasSelection) {
    PostClearCommand(view);
  } else {
    return false;
  }
  return true;
}

}  // namespace

void InstallFillCommands(Features& features) {
  PhotoCommands& commands = PhotoCommandsOf(features);
  commands.Add(kCmdClear, CanClear, [](const ViewMenuState& state) { PostClearCommand(state.view); });
  commands.AddKeys(HandleBackspace);
}
