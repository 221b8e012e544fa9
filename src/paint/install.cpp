/*
 * Installs the painting tools with their panel and menu, then ties the last stroke and the brush
 * outline to the tool signals, so that neither outlives a change of tool.
 */
#include "paint/install.h"

#include "paint/brushes/brush_outline.h"
#include "paint/brushes/brush_tool.h"
#include "paint/brushes/brushes_panel.h"
#include "paint/tools/color_tools.h"
#include "paint/tools/eraser_tool.h"
#include "paint/tools/line_tool.h"
#include "paint/tools/paint_menu.h"
#include "paint/tools/retouching_tools.h"
#include "paint/tools/stamp_tool.h"
#include "tools/base/tool_box.h"

void InstallPaint(Features& features) {
  InstallBrushOutline(features);
  InstallBrushesPanel(features);
  InstallColorTools(features);
  InstallEraserTool(features);
  InstallRetouchingTools(features);
  InstallStampTool(features);
  InstallLineTool(features);
  InstallPaintMenu(features);

  features.Listen(Tools().toolChosen, ForgetLastStroke);
  features.Listen(Tools().toolChanged, [](TTool&) { ForgetLastStroke(); });
  features.Listen(Tools().toolChosen, HideBrushOutlineCursor);
  // Brush tools show or hide the outline themselves in SetBrushCursor; for any other tool it has
  // to go here.
  features.Listen(Tools().cursorSet, [](TTool& tool) {
    if (!dynamic_cast<TBrushTool*>(&tool)) HideBrushOutlineCursor();
  });
}
