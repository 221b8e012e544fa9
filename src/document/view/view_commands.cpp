#include "document/view/view_commands.h"

#include "codes/document/view.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"

void InstallViewCommands(Features& features) {
  PhotoCommandsOf(features).Add(
      kCmdToggleEdges,
      [](const ViewMenuState& state) {
        return CommandState(state.hasSelection)
            .Text(state.view.AreEdgesShown() ? kTextHideEdges : kTextShowEdges);
      },
      [](const ViewMenuState& state) { state.view.SetEdgesShown(!state.view.AreEdgesShown()); },
      CommandReach::kUnderDialogs);
}
