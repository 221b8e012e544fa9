#pragma once

#include <optional>
#include <string>
#include <vector>

#include "codes/types.h"
#include "core/geometry.h"
#include "core/weak_ref.h"
#include "platform/input.h"

namespace platform {

struct Shortcut {
  Key key = Key::kNone;
  Modifiers modifiers;

  friend constexpr bool operator==(Shortcut, Shortcut) = default;
};

// "Ctrl+Shift+S"; empty without a key.
std::string ShortcutText(Shortcut shortcut);

struct Menu;

struct MenuItem {
  std::string text;  // "&" marks the mnemonic, "&&" shows one "&"
  CommandNumber command = 0;
  Shortcut shortcut;  // shown beside the text; it works while the menu hangs in the menu bar
  TWeakRef<Menu> submenu;
  bool isSeparator = false;
  bool enabled = true;
  bool checked = false;
  std::string help;  // a sentence for the status line
};

// Plain data, read whenever the menu opens or a key is pressed. Change it at any time. One without items is
// not shown, neither in the bar nor as a submenu; nor is a separator that separates nothing.
struct Menu : TWeakTarget {
  std::string title;
  bool enabled = true;  // of its title in the menu bar
  std::vector<MenuItem> items;
};

struct MenuChoice {
  TWeakRef<const Menu> menu;  // the one that holds the item: it may be a submenu
  int index = 0;              // in its items
  CommandNumber command = 0;
};

// Opens the menu below `anchor` (on the screen; it may be empty), or above it when there is no room, and
// runs the loop until it closes. The choice is only answered, not sent to the frame.
std::optional<MenuChoice> PopUpMenu(const Menu& menu, const LongRect& anchor);

// Whether a menu or the list of a drop-down control is open.
bool IsMenuOpen();

}  // namespace platform
