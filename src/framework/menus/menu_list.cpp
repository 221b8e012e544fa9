/*
 * Loads menus from resources on demand and keeps the state of commands beside them, by number.
 * Loading a menu loads its submenus too, and the records stay in one map that items and the bar
 * point into. Changes of state are written both to the sets and to the items that carry the
 * command. A set-up calls DisableAllMenus, lets commands be enabled, and then calls
 * EnableSubmenuHeads.
 */
#include "framework/menus/menu_list.h"

#include <algorithm>
#include <utility>

#include "core/failure.h"
#include "foundation/resources/records.h"
#include "foundation/resources/resource_reader.h"
#include "foundation/resources/resources.h"

namespace {

using platform::Key;

// Menus with higher numbers, unless they are in the bar, are lists of choices that look after their own
// items.
constexpr MenuNumber kLastManagedMenu = 63;
constexpr int kFunctionKeyCount = 12;

// The function keys are mapped by their distance from F1, so they must follow one another without
// a gap in both numberings.
Key KeyOfRecord(uint16_t key) {
  if (key >= kMenuKeyF1 && key < kMenuKeyF1 + kFunctionKeyCount) {
    return static_cast<Key>(static_cast<char32_t>(Key::kF1) + (key - kMenuKeyF1));
  }
  switch (key) {
    case kMenuKeyHome: return Key::kHome;
    case kMenuKeyEnd: return Key::kEnd;
    case kMenuKeyBackspace: return Key::kBackspace;
    case kMenuKeyTab: return Key::kTab;
    case kMenuKeyPageUp: return Key::kPageUp;
    case kMenuKeyPageDown: return Key::kPageDown;
    case kMenuKeyEnter: return Key::kReturn;
    case kMenuKeyEscape: return Key::kEscape;
    case kMenuKeyLeft: return Key::kLeft;
    case kMenuKeyRight: return Key::kRight;
    case kMenuKeyUp: return Key::kUp;
    case kMenuKeyDown: return Key::kDown;
    case kMenuKeyDelete: return Key::kDelete;
    default: return platform::KeyFor(key);
  }
}

// The key comes before the modifier bits in the record, so the two reads must stay in this order.
platform::Shortcut ReadShortcut(ResourceReader& reader) {
  const Key key = KeyOfRecord(reader.ReadUint16());
  const uint16_t bits = reader.ReadUint16();
  return {key, {(bits & kMenuShift) != 0, (bits & kMenuControl) != 0, (bits & kMenuAlt) != 0}};
}

// Answers whether anything in the menu can be chosen.
bool EnableHeadsIn(platform::Menu& menu) {
  for (platform::MenuItem& item : menu.items) {
    if (!item.submenu) continue;
    // Inner menus are settled first, because the answer for this menu counts their heads as well.
    const bool hasChoice = EnableHeadsIn(*item.submenu);
    // A head with a command of its own keeps the state which that command was given.
    if (item.command <= 0) item.enabled = hasChoice;
  }
  return std::ranges::any_of(menu.items, [](const auto& item) { return item.enabled && !item.isSeparator; });
}

TMenuList* theMenus = nullptr;

}  // namespace

TMenuList* TMenuList::Instance() {
  return theMenus;
}

TMenu& GetMenuRecord(MenuNumber id) {
  return theMenus->Get(id);
}

TMenuList::~TMenuList() {
  theMenus = nullptr;
}

TMenuList::TMenuList() {
  theMenus = this;
  // Menus that were already loaded as the submenu of an earlier one are simply found again.
  for (const MenuNumber id : ResourceNumbersOfType(kMenuResource)) Get(id);
}

TMenu& TMenuList::Get(MenuNumber id) {
  if (const auto known = menus_.find(id); known != menus_.end()) return *known->second;

  // A resident menu goes before a pop-up with the same number; when there is neither, the second
  // call fails.
  auto resource = GetResourceHandle(kMenuResource, id);
  if (!resource) resource = RequireResource(kPopupMenuResource, id);
  // The record is entered before its items are read, so a submenu that leads back here finds it
  // instead of loading it again without end. The map holds pointers, so this reference stays good
  // while submenus are added.
  TMenu& menu = NewMenuRecord(id, std::string(resource->name));
  ResourceReader reader(resource->content);
  for (int count = reader.ReadUint16(); count > 0; --count) menu.AppendMenuItem(ReadItem(reader));
  return menu;
}

// Takes the fields in the order of the record, which has no lengths or tags to recover by: each
// must be read or skipped, even for a separator.
platform::MenuItem TMenuList::ReadItem(ResourceReader& reader) {
  platform::MenuItem item;
  item.text = reader.ReadTerminatedText();
  item.isSeparator = item.text == "-";
  if (item.isSeparator) item.text.clear();
  item.shortcut = ReadShortcut(reader);
  reader.Skip(2 * sizeof(uint16_t));  // a spare value and an icon
  item.command = reader.ReadInt16();
  // Number 0 means no submenu. Another number loads that menu now, before the help text is read.
  if (const MenuNumber submenu = reader.ReadInt16()) item.submenu = &Get(submenu);
  item.help = reader.ReadTerminatedText();
  return item;
}

TMenu& TMenuList::NewMenuRecord(MenuNumber id, std::string title) {
  const auto [entry, isNew] = menus_.emplace(id, std::make_unique<TMenu>(id, std::move(title)));
  // Replacing a record would leave items and the bar pointing to a menu that is gone.
  if (!isNew) FailProgramError();
  return *entry->second;
}

std::vector<platform::MenuItem*> TMenuList::ItemsOf(CommandNumber command) const {
  std::vector<platform::MenuItem*> found;
  // A positive command may have items in several menus. A negative one is taken apart: -204800 is
  // menu 800, position 0, and gives all items of that menu, but not those of its submenus. Command
  // 0 finds nothing.
  if (command > 0) {
    for (const auto& [id, menu] : menus_) {
      for (platform::MenuItem& item : menu->items)
        if (item.command == command) found.push_back(&item);
    }
  } else if (const auto place = PlaceOfCommand(command); place && menus_.contains(place->menu)) {
    TMenu& menu = *menus_.at(place->menu);
    for (int position = 1; position <= menu.CountMenuItems(); ++position) {
      if (place->position == 0 || place->position == position) found.push_back(&menu.ItemAt(position));
    }
  }
  return found;
}

void TMenuList::SetEnabled(CommandNumber command, bool enabled) {
  // Only positive commands enter the set; for a number made from a place, the item itself holds
  // the state.
  if (enabled && command > 0) {
    enabled_.insert(command);
  } else {
    enabled_.erase(command);
  }
  // An old reason must not outlive a change of state, whichever way it goes.
  whyGreyed_.erase(command);
  for (platform::MenuItem* item : ItemsOf(command)) item->enabled = enabled;
}

bool TMenuList::IsEnabled(CommandNumber command) const {
  if (command > 0) return enabled_.contains(command);
  // For a whole menu this is true as soon as one of its items is enabled.
  return std::ranges::any_of(ItemsOf(command), &platform::MenuItem::enabled);
}

void TMenuList::SetChecked(CommandNumber command, bool checked) {
  if (checked) {
    checked_.insert(command);
  } else {
    checked_.erase(command);
  }
  for (platform::MenuItem* item : ItemsOf(command)) item->checked = checked;
}

void TMenuList::Grey(CommandNumber command, AlertNumber why) {
  // This comes first, because it also erases the reason that the next line sets.
  SetEnabled(command, false);
  if (why != 0) whyGreyed_[command] = why;
}

AlertNumber TMenuList::WhyGreyed(CommandNumber command) const {
  const auto found = whyGreyed_.find(command);
  return found == whyGreyed_.end() ? 0 : found->second;
}

void TMenuList::LoadMenuBar(MenuBarNumber id) {
  std::vector<platform::Menu*> bar;
  ResourceReader reader(RequireResource(kMenuBarResource, id).content);
  while (const MenuNumber menu = reader.ReadInt16()) bar.push_back(&Get(menu));
  // The bar changes only after all its menus are loaded, so a failure on the way leaves the old
  // one. In the resource, number 0 ends the list.
  bar_ = std::move(bar);
}

void TMenuList::DisableAllMenus() {
  enabled_.clear();
  checked_.clear();
  whyGreyed_.clear();
  for (const auto& [id, menu] : menus_) {
    // The items of such a menu keep their marks and enabling through a set-up, as no one would set
    // them again.
    if (id > kLastManagedMenu && std::ranges::find(bar_, menu.get()) == bar_.end()) continue;
    for (platform::MenuItem& item : menu->items) item.enabled = item.checked = false;
  }
}

void TMenuList::EnableSubmenuHeads() {
  // Must come after the commands have been enabled, since it looks at the items' state at this
  // moment.
  for (platform::Menu* menu : bar_) EnableHeadsIn(*menu);
}
