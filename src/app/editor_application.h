#pragma once

#include "app/menu_lists.h"
#include "framework/application/application_base.h"
#include "shell/command_line.h"
#include "shell/main_frame.h"

// The program's application object: opening, the commands of the frame, and the lists in the menus.
class TEditorApplication : public TApplicationBase {
public:
  explicit TEditorApplication(TMainFrame& frame);

  // It waits while anything is modal. Each file that fails has its own alert, and the others still open.
  void PostStartRequest(StartRequest request);
  // Asked between two turns of the loop: whether the user now sees all that a start should show.
  bool IsSettled() const;

  // Those of all windows and documents too.
  void CommitLastCommand() override;
  // Sends kEventShutdown, and frees what was closed, while the modules are still there.
  void ShutDown();

protected:
  void DoCommand(CommandNumber number) override;
  void DoSetupMenus() override;

private:
  void InstallOwnCommands(Features& features);
  void CarryOut(const StartRequest& request);
  void PrintActiveDocument();
  void FinishWindowMenu();
  // In the frame's title and on the status line.
  void DescribeActivePhoto();

  TMainFrame& mainFrame_;
  RecentFileItems recentFiles_;
  WindowItems windowItems_;
  bool isCommittingAll_ = false;
};
