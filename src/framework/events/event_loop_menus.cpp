// The menu bar of TEventLoop and its set-up.

#include <string>

#include "codes/framework/application.h"
#include "foundation/failure_report.h"
#include "foundation/resources/resources.h"
#include "foundation/services.h"
#include "foundation/text/param_text.h"
#include "foundation/text/text.h"
#include "framework/events/event_loop.h"
#include "framework/menus/menu_commands.h"
#include "platform/frame.h"

void TEventLoop::SetMenuBar(MenuBarNumber id) {
  menus_.LoadMenuBar(id);
  frame_.SetMenuBar(menus_.Bar());
  menus_.MarkStale();
}

void TEventLoop::UpdateMenusIfStale() {
  // Nobody reaches the menus under an alert, and one that reports a failed set-up must not run it again.
  if (!menus_.IsStale() || platform::IsMenuOpen() || modal_.IsInside(ModalKind::kAlert)) return;
  ReportFailures([this] { SetupMenuBar(); });
  menus_.SetUpToDate();
}

void TEventLoop::SetupMenuBar() {
  if (!modal_.InModalState()) TargetActiveDocument();
  menus_.DisableAllMenus();
  SetUndoText(nullptr);
  // Without a window of its own, modal work has the document as its target still.
  if (!modal_.IsInnermost(ModalKind::kBusy)) target_->SetupMenus();
  menus_.EnableSubmenuHeads();
  frame_.SetMenuBar(menus_.Bar());  // a menu may have got its first item
  Hooks().menusSetUp.Emit();
}

bool TEventLoop::MayRun(CommandNumber number) {
  if (modal_.IsInside(ModalKind::kAlert)) return false;
  UpdateMenusIfStale();
  if (IsCommandEnabled(number)) return true;
  // The number may come from code that has only just made the command possible.
  menus_.MarkStale();
  UpdateMenusIfStale();
  return IsCommandEnabled(number);
}

void TEventLoop::SetUndoText(const TCommand* command) {
  if (!command) return SetCommandText(kCmdUndo, kTextNothingToUndo);
  const std::string name = EscapeMenuItemText(GetServices().commandText(command->Number()));
  const std::string text = GetIndexedString(command->IsDone() ? kTextUndo : kTextRedo);
  SetCommandText(kCmdUndo, TrimSpaces(ExpandParamText(text, {name})));
}
