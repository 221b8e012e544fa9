#include "paint/tools/paint_menu.h"

#include "codes/paint.h"
#include "commands/selection/selection_commands.h"
#include "document/view/photo_commands.h"
#include "document/view/view_menu_state.h"
#include "framework/palettes/palette_manager.h"
#include "paint/tools/line_tool.h"
#include "tools/base/tool_box.h"

namespace {

// One that can be seen in a photo.
constexpr int kLineWidthFromMenu = 100;

// The menu shows one small palette at a time, and the line has brought its options.
void CloseToolPalette() {
  if (Tools().Current().Id() == ToolId::kLine) Palettes().FindPanelById("opts"_code)->HidePanel();
}

void AddToolItem(Features& features, CommandNumber number, ToolId tool, PhotoCommands::Action prepare = {}) {
  const auto state = [tool](const ViewMenuState&) {
    return CommandState(true).Checked(Tools().Current().Id() == tool);
  };
  PhotoCommandsOf(features).Add(number, state, [=](const ViewMenuState& photo) {
    CloseToolPalette();
    if (prepare) prepare(photo);
    SetCurrentTool(tool);
    // The others bring the palette of brushes.
    if (tool == ToolId::kLine) Tools().Current().ShowOptions();
  });
}

}  // namespace

void InstallPaintMenu(Features& features) {
  AddToolItem(features, kCmdBrushTool, ToolId::kPaintbrush);
  AddToolItem(features, kCmdSmudgeTool, ToolId::kSmudge);
  AddToolItem(features, kCmdLineTool, ToolId::kLine,
              [](const ViewMenuState&) { SetLineWidth(kLineWidthFromMenu); });
  AddToolItem(features, kCmdEraserTool, ToolId::kEraser, [](const ViewMenuState& photo) {
    if (photo.hasSelection) PostDeselectCommand(photo.view);
  });
  AddToolItem(features, kCmdStampTool, ToolId::kStamp, [](const ViewMenuState& photo) {
    WithFailureMessage(kTextStamping, [&] { RequireEditableTarget(photo.view); });
    // Taken up afresh, it puts its marker where the user is looking.
    SetCurrentTool(ToolId::kDefault);
  });
}
