/*
 * Shows or hides a palette to suit the chosen tool, and puts the showing off while there is no
 * photo.
 */
#include "tools/palette/tool_panel.h"

#include "document/view/image_view.h"
#include "framework/windows/window_list.h"
#include "tools/base/tool_box.h"

void TToolPanel::FollowToolChoice() {
  const TTool& tool = Tools().Current();
  if (PosedWindow() || tool.Description().reach != ToolReach::kActivePhoto) return;
  const bool isNeeded = IsNeededBy(tool);
  // Set before the returns below, so choosing a tool that needs no panel also ends the wait.
  awaitsPhoto_ = isNeeded && !ActiveImageView();
  if (!isNeeded) return HidePanel();
  if (!awaitsPhoto_) ShowInFreePlace();
}

void TToolPanel::FollowPhoto() {
  if (awaitsPhoto_ && ActiveImageView()) FollowToolChoice();
}
