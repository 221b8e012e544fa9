#pragma once

#include <optional>
#include <string>

#include "codes/framework.h"
#include "platform/menu.h"

// Positions count from 1; position 0 stands for the whole menu.
struct MenuPlace {
  MenuNumber menu = 0;
  int position = 0;

  friend constexpr bool operator==(MenuPlace, MenuPlace) = default;
};

// Items beyond this one get no number made from their place.
inline constexpr int kLastNumberedPosition = 255;

// An item without a command of its own is known by a negative number made from its place.
constexpr CommandNumber CommandOfPlace(MenuPlace place) {
  return -(place.menu * (kLastNumberedPosition + 1) + place.position);
}

constexpr std::optional<MenuPlace> PlaceOfCommand(CommandNumber command) {
  if (command >= 0) return std::nullopt;
  return MenuPlace{static_cast<MenuNumber>(-command / (kLastNumberedPosition + 1)),
                   -command % (kLastNumberedPosition + 1)};
}

// Add and remove items with these operations: they keep the numbers made from places right.
class TMenu : public platform::Menu {
public:
  TMenu(MenuNumber id, std::string menuTitle);

  MenuNumber Id() const { return id_; }
  int CountMenuItems() const { return static_cast<int>(items.size()); }
  // A position that does not exist is a program error.
  platform::MenuItem& ItemAt(int position);

  platform::MenuItem& AppendMenuItem(platform::MenuItem item);
  platform::MenuItem& AppendMenuItemText(std::string text, CommandNumber command = 0);
  void AppendSeparator();
  // The item takes this position.
  platform::MenuItem& InsertMenuItemAt(int position, platform::MenuItem item);
  void RemoveMenuItemAt(int position);
  void RemoveMenuItemsAfter(int position);

  // Opens it below `anchor`, on the screen, with this item checked. Answers the place that was chosen.
  std::optional<MenuPlace> PopUpMenuAt(const LongRect& anchor, int checkedPosition = 0);

private:
  void NumberItemsFrom(int position);

  MenuNumber id_;
};

// The application's menu of this number, loaded if need be. It lasts as long as the application.
TMenu& GetMenuRecord(MenuNumber id);
