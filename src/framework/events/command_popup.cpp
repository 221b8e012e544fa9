/*
 * Builds a passing menu from a menu record, with the remarks on top, and sends the chosen command
 * through the event loop.
 */
#include "framework/events/command_popup.h"

#include "framework/events/event_loop.h"
#include "framework/menus/menu.h"
#include "framework/menus/menu_commands.h"

void PopUpCommands(MenuNumber number, const LongRect& anchor, const std::vector<std::string>& remarks) {
  const TMenu& commands = GetMenuRecord(number);
  // The items are copied further down, after this update; copied before it, they could show
  // outdated states.
  InvalidateMenuState();
  EventLoop().UpdateMenusIfStale();

  platform::Menu menu;
  for (const std::string& remark : remarks) menu.items.emplace_back().text = remark;
  if (!remarks.empty()) menu.items.emplace_back().isSeparator = true;
  menu.items.insert(menu.items.end(), commands.items.begin(), commands.items.end());

  const auto choice = platform::PopUpMenu(menu, anchor);
  // Nothing is sent if no item was chosen or the chosen one has no command.
  if (choice && choice->command != 0)
    EventLoop().DispatchMenuCommand(choice->command, platform::CurrentModifiers());
}
