/*
 * Ties projects to windows, menus and printing. A new image window gets a side bar if its document
 * has project pages, and whenever the photo commands are set up, those that would spoil a project
 * are greyed. The print hook asks the user to turn the sheet. No state is kept here; each function
 * asks the document or the shared settings anew.
 */
#include "projects/pages/install_pages.h"

#include "codes/commands/canvas.h"
#include "codes/commands/crop.h"
#include "codes/commands/resize.h"
#include "codes/product/controller.h"
#include "codes/product/sources.h"
#include "codes/projects/pages.h"
#include "codes/tools/crop.h"
#include "document/image/image_document.h"
#include "document/view/image_window.h"
#include "document/view/photo_commands.h"
#include "document/view/view_hooks.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "print/job/print_hooks.h"
#include "projects/pages/panel_bar.h"
#include "projects/paper/label_sheet_dialog.h"
#include "tools/base/tool_box.h"

namespace {

void AddPanelBar(TImageWindow& window) {
  if (HasProjectPages(window.ImageView().Document()))
    window.SetSideBar(std::make_unique<TProjectPanelBar>(window.ImageView()));
}

// A project keeps its shape: its sides and its places for photos would not follow. What is selected may still
// be turned, and one without sides may be made larger or smaller.
void KeepProjectInShape(const ViewMenuState& state) {
  const bool hasSides = HasProjectPages(state.document);
  const bool isProject = hasSides || IsTemplateProject(state.document);
  // Set in both directions and before the early return. The tool is shared by all documents, so it
  // would otherwise stay off when a plain photo follows a project.
  if (TTool* trim = Tools().Find(ToolId::kCrop)) trim->SetEnabled(!isProject);
  if (!isProject) return;
  const auto grey = [](std::initializer_list<CommandNumber> commands) {
    for (const CommandNumber command : commands) GreyCommand(command, kAlertNotForProjects);
  };
  grey({kCmdCanvasSize, kCmdCrop, kCmdCropTool, kCmdStraighten});
  if (hasSides) grey({kCmdImageSize});
  if (state.hasSelection) return;
  grey({kCmdFlipHorizontal, kCmdFlipVertical, kCmdRotate180, kCmdRotateRight, kCmdRotateLeft,
        kCmdRotateByAngle});
}

bool AskToTurnPage() {
  // Only OK counts as yes. The dialog keeps its position in the same section as the one for label
  // sheets.
  return Form(kViewPageTurn).Pose(&GetFeatures().SectionWithCode<TSettingsRecord>(kProjectDialogPosition)) ==
         kOkItem;
}

}  // namespace

void InstallProjectPages(Features& features) {
  features.Listen(GetImageViewSignals().windowMade, AddPanelBar);
  PhotoCommandsOf(features).AfterSetUp(KeepProjectInShape);
  GetPrintHooks().askToTurnPage = AskToTurnPage;
}
