#include "product/tool_modes/selection_modes.h"

#include "codes/product/tips.h"
#include "codes/product/tool_modes.h"
#include "commands/selection/selection_change.h"
#include "document/view/photo_commands.h"
#include "framework/application/application_base.h"
#include "graphics/drawing/pictures.h"
#include "product/controller/product_hooks.h"
#include "tools/base/tool_box.h"

namespace {

struct LastToolMode {
  ProductToolMode mode = ProductToolMode::kRectangle;

  void Note() {
    if (CurrentProductToolMode() != ProductToolMode::kPointer) mode = CurrentProductToolMode();
  }
};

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

void ShowOptionInCursor(TTool& tool) {
  if (!ForcedSelectionMode() || !tool.IsSelectionTool()) return;
  SetCursorById(ForcedSelectionMode() == SelectionMode::kAdd ? kCursorAddToSelection
                                                             : kCursorTakeFromSelection);
}

void AddSelectionButton(Features& features, CommandNumber command, SelectionMode option) {
  PhotoCommandsOf(features).Add(command, kAlways, [option](const ViewMenuState&) {
    auto& last = GetFeatures().Shared<LastToolMode>();
    last.Note();
    SelectProductToolMode(last.mode, option);
    PostTip(TipForSelecting(last.mode, option));
  });
}

}  // namespace

void SelectProductToolMode(ProductToolMode mode, SelectionMode option) {
  SelectProductToolMode(mode);
  // A new selection leaves the keys their say.
  if (option != SelectionMode::kNew) ForcedSelectionMode() = option;
  Application().MarkMenusStale();
}

void TakeSelectionTool() {
  if (!Tools().Current().IsSelectionTool())
    SelectProductToolMode(GetFeatures().Shared<LastToolMode>().mode, SelectionMode::kNew);
}

ProductToolMode CurrentProductToolMode() {
  for (int mode = 0; mode <= static_cast<int>(ProductToolMode::kAlongEdges); ++mode) {
    if (IsProductToolMode(ProductToolMode{mode})) return ProductToolMode{mode};
  }
  return ProductToolMode::kPointer;
}

bool IsSelectionButtonOn(CommandNumber command) {
  switch (command) {
    case kCmdMoveSelected: return Tools().Current().Id() == ToolId::kMove;
    case kCmdSelectAnew:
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
  PhotoCommandsOf(features).Add(kCmdMoveSelected, kAlways,
                                [](const ViewMenuState&) { SetCurrentTool(ToolId::kMove); });

  features.Listen(Tools().toolChosen, [] { ForcedSelectionMode().reset(); });
  features.Listen(Tools().cursorSet, ShowOptionInCursor);
  // By then a tool that was chosen also has its shape.
  auto& last = features.Shared<LastToolMode>();
  features.Listen(Application().Hooks().menusSetUp, [&] { last.Note(); });
}
