/*
 * Keeps a menu's items and, through insertion and removal, the negative numbers of items without a
 * positive command in step with their positions. Appending is an insertion behind the last item,
 * so each new item passes the same numbering. A pop-up answers with a place, which may lie in a
 * submenu.
 */
#include "framework/menus/menu.h"

#include <utility>

#include "core/failure.h"
#include "core/scope_guard.h"

TMenu::TMenu(MenuNumber id, std::string menuTitle) : id_(id) {
  title = std::move(menuTitle);
}

platform::MenuItem& TMenu::ItemAt(int position) {
  if (position < 1 || position > CountMenuItems()) FailProgramError();
  return items[position - 1];
}

platform::MenuItem& TMenu::AppendMenuItem(platform::MenuItem item) {
  return InsertMenuItemAt(CountMenuItems() + 1, std::move(item));
}

platform::MenuItem& TMenu::AppendMenuItemText(std::string text, CommandNumber command) {
  platform::MenuItem item;
  item.text = std::move(text);
  item.command = command;
  return AppendMenuItem(std::move(item));
}

void TMenu::AppendSeparator() {
  AppendMenuItem({}).isSeparator = true;
}

platform::MenuItem& TMenu::InsertMenuItemAt(int position, platform::MenuItem item) {
  if (position < 1 || position > CountMenuItems() + 1) FailProgramError();
  items.insert(items.begin() + (position - 1), std::move(item));
  NumberItemsFrom(position);
  return ItemAt(position);
}

void TMenu::RemoveMenuItemAt(int position) {
  if (position < 1 || position > CountMenuItems()) FailProgramError();
  items.erase(items.begin() + (position - 1));
  NumberItemsFrom(position);
}

void TMenu::RemoveMenuItemsAfter(int position) {
  // Cutting the tail moves no other item, so nothing is renumbered.
  if (position < CountMenuItems()) items.resize(position);
}

std::optional<MenuPlace> TMenu::PopUpMenuAt(const LongRect& anchor, int checkedPosition) {
  std::optional<ScopedValue<bool>> check;
  // The mark is lent for the time of the pop-up and taken back on return.
  if (checkedPosition > 0) check.emplace(ItemAt(checkedPosition).checked, true);

  const auto choice = platform::PopUpMenu(*this, anchor);
  if (!choice || !choice->menu) return std::nullopt;
  return MenuPlace{static_cast<const TMenu&>(*choice->menu).Id(), choice->index + 1};
}

void TMenu::NumberItemsFrom(int position) {
  for (; position <= CountMenuItems(); ++position) {
    CommandNumber& command = ItemAt(position).command;
    // Numbers from an older position are replaced, positive commands stay. Position 3 of menu 800
    // gives -(800 * 256 + 3) = -204803; position 256 would read as position 0 of menu 801, so it
    // gets 0.
    if (command <= 0) command = position <= kLastNumberedPosition ? CommandOfPlace({id_, position}) : 0;
  }
}
