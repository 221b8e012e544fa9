/*
 * Registers the commands for rulers, new windows and selection edges. Each is added with one
 * function that answers the state of its menu item and one that performs it, and both work from
 * the same ViewMenuState. Rulers and the top bars of the windows are also brought up to date after
 * the menus have been set up.
 */
#include "document/view/view_commands.h"

#include "codes/document.h"
#include "codes/document/rulers.h"
#include "codes/document/view.h"
#include "document/image/image_document.h"
#include "document/image/project_pages.h"
#include "document/view/image_view.h"
#include "document/view/image_window.h"
#include "document/view/photo_commands.h"
#include "document/view/top_bar.h"
#include "document/view/window_preferences.h"
#include "framework/application/application_base.h"
#include "framework/windows/window_list.h"

namespace {

// The role is tested first, so that the window is asked about its rulers only for a view that has
// the window role.
CommandState RulersState(const ViewMenuState& state) {
  const bool canHaveRulers =
      state.view.Role() == ViewRole::kWindow && !HasProjectPages(state.view.Document());
  const bool areShown = canHaveRulers && state.view.ImageWindow().AreRulersShown();
  return CommandState(canHaveRulers).Text(areShown ? kTextHideRulers : kTextShowRulers);
}

void InstallRulers(Features& features) {
  auto& preferences = features.Remember<WindowPreferences>("wind"_code, 2);
  PhotoCommandsOf(features).Add(kCmdToggleRulers, RulersState, [&](const ViewMenuState& state) {
    TImageWindow& window = state.view.ImageWindow();
    // The new state goes into the remembered record as well as into this window. The handler holds
    // a reference to that record, which must therefore live as long as the command.
    preferences.rulersShown = !window.AreRulersShown();
    window.SetRulersShown(preferences.rulersShown);
  });
  // A photo tells nobody of another resolution, but the menus are stale after every command.
  features.Commands().AfterSetUp(RefreshAllRulers);
}

}  // namespace

void InstallViewCommands(Features& features) {
  InstallRulers(features);
  features.Listen(Application().Hooks().menusSetUp, [] {
    for (const TImageView* view : AllImageViews()) view->ImageWindow().TopBar().FollowCommands();
  });
  PhotoCommandsOf(features).Add(
      kCmdNewWindow, [](const ViewMenuState&) { return HasRoomForDocumentWindow(); },
      [](const ViewMenuState& state) { MakeViews(state.document).ImageWindow().Show(); });
  // The item's text is worked out even without a selection; the item is then merely disabled.
  PhotoCommandsOf(features).Add(
      kCmdToggleEdges,
      [](const ViewMenuState& state) {
        return CommandState(state.hasSelection)
            .Text(state.view.AreEdgesShown() ? kTextHideEdges : kTextShowEdges);
      },
      [](const ViewMenuState& state) { state.view.SetEdgesShown(!state.view.AreEdgesShown()); },
      CommandReach::kUnderDialogs);
}
