/*
 * Installs the tools and their panels by passing one Features object to each install function in
 * turn.
 */
#include "tools/install.h"

#include "tools/base/tool_box.h"
#include "tools/crop/crop_tool.h"
#include "tools/edge_lasso/edge_lasso_tool.h"
#include "tools/fill/bucket_tool.h"
#include "tools/fill/eyedropper_tool.h"
#include "tools/fill/gradient_tool.h"
#include "tools/move/move_tool.h"
#include "tools/move/transform_tool.h"
#include "tools/navigation/hand_tool.h"
#include "tools/navigation/zoom_commands.h"
#include "tools/navigation/zoom_tool.h"
#include "tools/palette/options_panel.h"
#include "tools/palette/tools_palette.h"
#include "tools/scratch_pad/scratch_panel.h"
#include "tools/selection/select_with.h"
#include "tools/type/type_tool.h"

// A new tool needs its install call added here as well as its header above.
void InstallTools(Features& features) {
  InstallToolBase(features);
  InstallToolsPalette(features);
  InstallOptionsPanel(features);
  InstallZoom(features);
  InstallHandTool(features);
  InstallZoomTool(features);
  InstallSelectionTools(features);
  InstallEdgeLasso(features);
  InstallCropTool(features);
  InstallScratchPad(features);
  // One call can add more than one tool: this one adds the move tool, the selection mover and the
  // layer picker, and also the arrow keys.
  InstallMoveTool(features);
  InstallTransformTool(features);
  InstallEyedropper(features);
  InstallBucket(features);
  InstallGradientTool(features);
  InstallTypeTool(features);
}
