/*
 * Each way of selecting is a table row: a command, a tool and the settings that tool must have.
 * Choosing one sets the current tool first and then writes the settings into the shared marquee
 * and lasso. The check mark in the menu comes from comparing that same state with the row, so no
 * separate record of the chosen mode has to be kept in step. The tools must be installed before
 * any of this runs.
 */
#include "tools/selection/select_with.h"

#include <algorithm>

#include "codes/tools/selection.h"
#include "document/view/photo_commands.h"
#include "tools/base/tool_box.h"
#include "tools/selection/selection_tools.h"
#include "tools/selection/wand_tool.h"

namespace {

// Fields that a row leaves out take the values of a plain tool, and these are compared and written
// like the others.
struct ModeRow {
  ProductToolMode mode;
  CommandNumber command;
  ToolId tool;
  MarqueeShape shape = MarqueeShape::kRectangle;
  bool makesSquares = false;
  LassoManner manner = LassoManner::kFreehand;
};

constexpr ModeRow kModeRows[] = {
    {ProductToolMode::kPolygon, kCmdSelectWithPolygon, ToolId::kPolygonLasso},
    {ProductToolMode::kPointer, kCmdSelectWithPointer, ToolId::kDefault},
    {.mode = ProductToolMode::kDotToDot,
     .command = kCmdSelectDotToDot,
     .tool = ToolId::kLasso,
     .manner = LassoManner::kDotToDot},
    {ProductToolMode::kFreehand, kCmdSelectFreehand, ToolId::kLasso},
    {ProductToolMode::kRectangle, kCmdSelectRectangle, ToolId::kMarquee},
    {ProductToolMode::kOval, kCmdSelectOval, ToolId::kMarquee, MarqueeShape::kEllipse},
    {ProductToolMode::kSquare, kCmdSelectSquare, ToolId::kMarquee, MarqueeShape::kRectangle, true},
    {ProductToolMode::kCircle, kCmdSelectCircle, ToolId::kMarquee, MarqueeShape::kEllipse, true},
    {ProductToolMode::kByColor, kCmdSelectByColor, ToolId::kWand},
    {ProductToolMode::kAlongEdges, kCmdSelectAlongEdges, ToolId::kEdgeLasso},
};

// Each mode needs a row, because the result of the search is dereferenced without a test for the
// end.
const ModeRow& RowOf(ProductToolMode mode) {
  return *std::ranges::find(kModeRows, mode, &ModeRow::mode);
}

// A tool that is chosen in any other way is itself again.
void ForgetFixedSettings() {
  GetMarqueeTool().makesSquares = false;
  GetLassoTool().manner = LassoManner::kFreehand;
}

}  // namespace

void SelectProductToolMode(ProductToolMode mode) {
  const ModeRow& row = RowOf(mode);
  // The tool comes before its settings: a toolChosen sent after them would wipe them through
  // ForgetFixedSettings.
  SetCurrentTool(row.tool);
  if (row.tool == ToolId::kMarquee) GetMarqueeTool().SetShape(row.shape);
  // Written for every mode, since IsProductToolMode compares both whatever the tool. A true left
  // over from kSquare would keep kPolygon from being checked.
  GetMarqueeTool().makesSquares = row.makesSquares;
  GetLassoTool().manner = row.manner;
  Tools().Current().UpdateOptionsView();
  if (mode == ProductToolMode::kPolygon || mode == ProductToolMode::kAlongEdges)
    Tools().Current().ShowOptions();
}

bool IsProductToolMode(ProductToolMode mode) {
  const ModeRow& row = RowOf(mode);
  // With the marquee current, an ellipse and makesSquares set, kCircle matches and kOval does not.
  // The shape counts for marquee rows only, as the others merely carry the default.
  return Tools().Current().Id() == row.tool && GetMarqueeTool().makesSquares == row.makesSquares &&
         GetLassoTool().manner == row.manner &&
         (row.tool != ToolId::kMarquee || GetMarqueeTool().Shape() == row.shape);
}

void InstallSelectionTools(Features& features) {
  InstallOutlineTools(features);
  InstallWand(features);
  features.Listen(Tools().toolChosen, ForgetFixedSettings);
  // The lambdas keep a reference to the row, which stays valid because the table has static
  // storage.
  for (const ModeRow& row : kModeRows) {
    const auto state = [&row](const ViewMenuState&) {
      return CommandState(Tools().Find(row.tool) != nullptr).Checked(IsProductToolMode(row.mode));
    };
    PhotoCommandsOf(features).Add(row.command, state,
                                  [&row](const ViewMenuState&) { SelectProductToolMode(row.mode); });
  }
}
