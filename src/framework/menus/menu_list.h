#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "framework/menus/menu.h"

class ResourceReader;

// All menus of the program, and which of them make up the menu bar.
class TMenuList {
public:
  // Loads every resident menu, so that commands can be named before their menu was ever shown.
  TMenuList();
  ~TMenuList();
  TMenuList(const TMenuList&) = delete;
  TMenuList& operator=(const TMenuList&) = delete;
  // The application's; null while there is none.
  static TMenuList* Instance();

  // Loads it, with its submenus, if need be. Fails when there is no such resource.
  TMenu& Get(MenuNumber id);
  // An empty menu that is filled in code. The number must be free.
  TMenu& NewMenuRecord(MenuNumber id, std::string title);

  // Every item that carries the command. The number of a whole menu stands for all its items.
  std::vector<platform::MenuItem*> ItemsOf(CommandNumber command) const;

  // The state is kept by number, so a command needs no item; those that it has show it. A number that is made
  // from a place stands for its item, and has that item's state.
  void SetEnabled(CommandNumber command, bool enabled);
  bool IsEnabled(CommandNumber command) const;
  void SetChecked(CommandNumber command, bool checked);
  bool IsChecked(CommandNumber command) const { return checked_.contains(command); }
  void Grey(CommandNumber command, AlertNumber why);
  AlertNumber WhyGreyed(CommandNumber command) const;

  void LoadMenuBar(MenuBarNumber id);
  const std::vector<platform::Menu*>& Bar() const { return bar_; }

  // Around a set-up: first all commands are greyed and unchecked; in the end an
  // item that only opens a submenu is enabled if anything in there is.
  void DisableAllMenus();
  void EnableSubmenuHeads();

  // What is possible has changed since the last set-up.
  void MarkStale() { stale_ = true; }
  void SetUpToDate() { stale_ = false; }
  bool IsStale() const { return stale_; }

private:
  platform::MenuItem ReadItem(ResourceReader& reader);

  std::map<MenuNumber, std::unique_ptr<TMenu>> menus_;
  std::vector<platform::Menu*> bar_;
  std::set<CommandNumber> enabled_;
  std::set<CommandNumber> checked_;
  std::map<CommandNumber, AlertNumber> whyGreyed_;
  bool stale_ = true;
};
