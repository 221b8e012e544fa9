/*
 * Adds the New, Add, Take Away and Move commands and the guided tool buttons, and answers which of
 * them is on. A press goes through SelectProductToolMode, which takes the tool and then stores the
 * option in ForcedSelectionMode, the state that the cursor and the button checks read. A shared
 * LastToolMode remembers the last way of selecting, so that the first three commands can return to
 * it from another tool. Listeners on the tool box drop the forced option with each tool choice, so
 * the option has to be stored after the tool is taken.
 */
#include "product/tool_modes/selection_modes.h"

#include "codes/product/buttons.h"
#include "codes/product/tips.h"
#include "codes/product/tool_modes.h"
#include "commands/selection/selection_change.h"
#include "commands/selection/selection_commands.h"
#include "document/view/photo_commands.h"
#include "framework/application/application_base.h"
#include "framework/menus/menu_commands.h"
#include "graphics/drawing/pictures.h"
#include "product/controller/product_hooks.h"
#include "shell/preferences/preferences_dialogs.h"
#include "tools/base/tool_box.h"

namespace {

struct LastToolMode {
  ProductToolMode mode = ProductToolMode::kRectangle;

  // The pointer is skipped, so taking the Move tool or the magnifier does not wipe out the mode to
  // come back to. Before any selecting tool has been noted the answer is the rectangle.
  void Note() {
    if (CurrentProductToolMode() != ProductToolMode::kPointer) mode = CurrentProductToolMode();
  }
};

// The option outranks the shape: adding by colour gives kTipAdding, and only a new selection by
// colour gives kTipByColor.
TipNumber TipForSelecting(ProductToolMode mode, SelectionMode option) {
  if (option != SelectionMode::kNew) return option == SelectionMode::kAdd ? kTipAdding : kTipTakingAway;
  switch (mode) {
    case ProductToolMode::kPolygon:
    case ProductToolMode::kDotToDot: return kTipDotToDot;
    case ProductToolMode::kByColor: return kTipByColor;
    case ProductToolMode::kAlongEdges: return kTipAlongEdges;
    default: return kTipDragToSelect;
  }
}

// Runs after a tool has set its own cursor, and replaces it only while an option is forced on a
// selecting tool.
void ShowOptionInCursor(TTool& tool) {
  if (!ForcedSelectionMode() || !tool.IsSelectionTool()) return;
  SetCursorById(ForcedSelectionMode() == SelectionMode::kAdd ? kCursorAddToSelection
                                                             : kCursorTakeFromSelection);
}

void AddSelectionButton(Features& features, CommandNumber command, SelectionMode option) {
  const auto state = [command](const ViewMenuState&) {
    return CommandState(true).Checked(IsSelectionButtonOn(command));
  };
  PhotoCommandsOf(features).Add(command, state, [option](const ViewMenuState&) {
    auto& last = GetFeatures().Shared<LastToolMode>();
    // The tool may have changed since the menus were last set up, so the mode is noted again
    // before it is used.
    last.Note();
    SelectProductToolMode(last.mode, option);
    PostTip(TipForSelecting(last.mode, option));
  });
}

// The preparation runs before the mode is taken, so the tool already finds its selection or
// tolerance arranged.
void AddGuidedTool(Features& features, ButtonNumber button, ProductToolMode mode,
                   PhotoCommands::Action prepare) {
  const auto state = [mode](const ViewMenuState&) {
    return CommandState(true).Checked(IsProductToolMode(mode));
  };
  // Captured by copy, because the parameters are gone when the button is pressed.
  PhotoCommandsOf(features).Add(button, state, [=](const ViewMenuState& photo) {
    prepare(photo);
    SelectProductToolMode(mode);
  });
}

void BeginAnew(const ViewMenuState& state) {
  if (state.hasSelection) PostDeselectCommand(state.view);
}

void SetGuidedTolerance(const ViewMenuState&) {
  constexpr int kGuidedTolerance = 25;
  // This is the shared setting, not one of the button's own: it stays at 25 until something else
  // writes it.
  GetFeatures().Shared<WandTolerance>().levels = kGuidedTolerance;
}

void InstallGuidedTools(Features& features) {
  AddGuidedTool(features, kButtonRectangle, ProductToolMode::kRectangle, BeginAnew);
  AddGuidedTool(features, kButtonByColor, ProductToolMode::kByColor, SetGuidedTolerance);
  const auto isMagnifier = [](const ViewMenuState&) {
    return CommandState(true).Checked(Tools().Current().Id() == ToolId::kZoom);
  };
  PhotoCommandsOf(features).Add(kButtonMagnifier, isMagnifier,
                                [](const ViewMenuState&) { SetCurrentTool(ToolId::kZoom); });
}

}  // namespace

void SelectProductToolMode(ProductToolMode mode, SelectionMode option) {
  SelectProductToolMode(mode);
  // A new selection leaves the keys their say.
  if (option != SelectionMode::kNew) ForcedSelectionMode() = option;
  InvalidateMenuState();
}

void TakeSelectionTool() {
  if (!Tools().Current().IsSelectionTool())
    SelectProductToolMode(GetFeatures().Shared<LastToolMode>().mode, SelectionMode::kNew);
}

ProductToolMode CurrentProductToolMode() {
  // Relies on the enum running from 0 without gaps to kAlongEdges; a mode added after that one
  // would be reported as the pointer.
  for (int mode = 0; mode <= static_cast<int>(ProductToolMode::kAlongEdges); ++mode) {
    if (IsProductToolMode(ProductToolMode{mode})) return ProductToolMode{mode};
  }
  return ProductToolMode::kPointer;
}

bool IsSelectionButtonOn(CommandNumber command) {
  switch (command) {
    case kCmdMoveSelected: return Tools().Current().Id() == ToolId::kMove;
    case kCmdSelectAnew:
      // With an option forced, only Add or Take Away is on, although the tool is the same one.
      return !ForcedSelectionMode() && CurrentProductToolMode() != ProductToolMode::kPointer;
    case kCmdAddToSelection: return ForcedSelectionMode() == SelectionMode::kAdd;
    case kCmdTakeFromSelection: return ForcedSelectionMode() == SelectionMode::kSubtract;
    default: return false;
  }
}

void InstallSelectionModes(Features& features) {
  AddSelectionButton(features, kCmdSelectAnew, SelectionMode::kNew);
  AddSelectionButton(features, kCmdAddToSelection, SelectionMode::kAdd);
  AddSelectionButton(features, kCmdTakeFromSelection, SelectionMode::kSubtract);
  PhotoCommandsOf(features).Add(
      kCmdMoveSelected,
      [](const ViewMenuState&) { return CommandState(true).Checked(IsSelectionButtonOn(kCmdMoveSelected)); },
      [](const ViewMenuState&) { SetCurrentTool(ToolId::kMove); });
  InstallGuidedTools(features);

  // This ends the forced option with the tool it was chosen for.
  features.Listen(Tools().toolChosen, [] { ForcedSelectionMode().reset(); });
  features.Listen(Tools().cursorSet, ShowOptionInCursor);
  // By then a tool that was chosen also has its shape.
  auto& last = features.Shared<LastToolMode>();
  features.Listen(Application().Hooks().menusSetUp, [&] { last.Note(); });
}
