/*
 * Keeps two changing groups of menu items, the recent files and the document windows. Each class
 * notes how many fixed items its menu has; Update takes out what goes beyond them and builds the
 * group again, and the lookup turns a chosen command back into a path or window. The lookups rely
 * on the list stored by the latest Update.
 */
#include "app/menu_lists.h"

#include <string>

#include "codes/app.h"
#include "foundation/resources/resources.h"
#include "foundation/settings/recent_files.h"
#include "foundation/text/text.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/alert.h"
#include "framework/windows/window.h"
#include "framework/windows/window_list.h"

RecentFileItems::RecentFileItems(TMenu& menu) : menu_(menu), fixedCount_(menu.CountMenuItems()) {}

void RecentFileItems::Update(bool enabled) {
  // With 10 fixed items Exit is at 10 and this separator at 9. Two recent files add a separator at
  // 9 and themselves at 10 and 11; removing three times at 9 restores the menu.
  int position = fixedCount_ - 1;  // of the separator before Exit
  while (menu_.CountMenuItems() > fixedCount_) menu_.RemoveMenuItemAt(position);

  paths_ = GetRecentFiles();
  if (!paths_.empty()) menu_.InsertMenuItemAt(position++, {.isSeparator = true});
  for (size_t i = 0; i < paths_.size(); ++i) {
    const std::string help =
        ExpandParamText(GetString(kStringRecentFileHelp), {MakeValidUtf8(paths_[i].string())});
    const CommandNumber command = kCmdFirstRecentFile + static_cast<CommandNumber>(i);
    menu_.InsertMenuItemAt(position++,
                           {.text = RecentFileLabel(i, paths_[i]), .command = command, .help = help});
    EnableCommand(command, enabled);
  }
}

std::optional<std::filesystem::path> RecentFileItems::PathOfCommand(CommandNumber command) const {
  // The reverse of the sum in Update: the first number plus 2 gives index 2, the third path.
  const int index = command - kCmdFirstRecentFile;
  if (index < 0 || index >= std::ssize(paths_)) return std::nullopt;
  return paths_[index];
}

WindowItems::WindowItems(TMenu& menu) : menu_(menu), fixedCount_(menu.CountMenuItems()) {}

void WindowItems::Update() {
  menu_.RemoveMenuItemsAfter(fixedCount_);
  windows_.clear();
  for (TWindow* window : DocumentWindows()) {
    if (!window->IsShown() || menu_.CountMenuItems() == kLastNumberedPosition) continue;
    if (windows_.empty()) menu_.AppendSeparator();
    // Stored before the text is made, so the size is already this window's number, starting at 1.
    windows_.emplace_back(window);
    menu_.AppendMenuItem(
        {.text = "&" + std::to_string(windows_.size()) + " " + EscapeMenuItemText(window->GetTitle()),
         .checked = window == ActiveDocumentWindow(),
         .help = GetString(kStringWindowItemHelp)});
  }
}

TWindow* WindowItems::WindowOfCommand(CommandNumber command) const {
  const auto place = PlaceOfCommand(command);
  if (!place || place->menu != menu_.Id()) return nullptr;
  // With 5 fixed items the separator is at 6 and the first window at 7, and 7 - 5 - 2 gives index
  // 0. A window that has gone since the Update comes back as null from its weak reference.
  const int index = place->position - fixedCount_ - 2;  // the separator comes first
  return index >= 0 && index < std::ssize(windows_) ? windows_[index].Get() : nullptr;
}
