// The menu bar of TApplicationBase and its set-up.

#include <algorithm>
#include <string>

#include "codes/framework/application.h"
#include "foundation/failure_report.h"
#include "foundation/resources/resources.h"
#include "foundation/text/text.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/alert.h"
#include "framework/windows/window.h"
#include "framework/windows/window_list.h"
#include "platform/frame.h"

namespace {

bool IsMinimized(const TWindow* window) {
  return window->PlatformWindow().State() == platform::WindowState::kMinimized;
}

}  // namespace

void TApplicationBase::SetMenuBar(MenuBarNumber id) {
  menus_.LoadMenuBar(id);
  frame_.SetMenuBar(menus_.Bar());
  MarkMenusStale();
}

void TApplicationBase::UpdateMenusIfStale() {
  // Nobody reaches the menus under an alert, and one that reports a failed set-up must not run it again.
  if (!menusStale_ || platform::IsMenuOpen() || modal_.IsInside(ModalKind::kAlert)) return;
  ReportFailures([this] { SetupMenuBar(); });
  menusStale_ = false;
}

void TApplicationBase::SetupMenuBar() {
  if (!modal_.InModalState()) TargetActiveDocument();
  menus_.DisableAllMenus();
  SetUndoText(nullptr);
  // Without a window of its own, modal work has the document as its target still.
  if (!modal_.IsInnermost(ModalKind::kBusy)) target_->SetupMenus();
  menus_.EnableSubmenuHeads();
  frame_.SetMenuBar(menus_.Bar());  // a menu may have got its first item
  hooks_.menusSetUp.Emit();
}

bool TApplicationBase::MayRun(CommandNumber number) {
  if (modal_.IsInside(ModalKind::kAlert)) return false;
  UpdateMenusIfStale();
  if (IsCommandEnabled(number)) return true;
  // The number may come from code that has only just made the command possible.
  MarkMenusStale();
  UpdateMenusIfStale();
  return IsCommandEnabled(number);
}

void TApplicationBase::DoSetupMenus() {
  if (modal_.InModalState()) return;
  const auto windows = DocumentWindows();
  EnableCommand(kCmdQuit);
  EnableCommand(kCmdCloseAll, !windows.empty());
  EnableCommand(kCmdCascade, !windows.empty());
  EnableCommand(kCmdArrangeIcons, std::ranges::any_of(windows, IsMinimized));
  features_->Commands().SetUpMenus(CommandReach::kNoDialog);
}

bool TApplicationBase::HasRoomForDocument() const {
  return !modal_.InModalState() && HasRoomForDocumentWindow();
}

void TApplicationBase::SetUndoText(const TCommand* command) {
  if (!command) return SetCommandText(kCmdUndo, kTextNothingToUndo);
  const std::string name = EscapeMenuItemText(GetServices().commandText(command->Number()));
  const std::string text = GetIndexedString(command->IsDone() ? kTextUndo : kTextRedo);
  SetCommandText(kCmdUndo, TrimSpaces(ExpandParamText(text, {name})));
}
