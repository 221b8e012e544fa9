/*
 * Holds menus as read from the sources, and the compiler that makes records of them. One
 * MenuCompiler has to see all the menus whose shortcuts must not clash, as it compares each with
 * those it met before.
 */
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "core/four_char_code.h"
#include "resource_compiler/catalog.h"
#include "resource_compiler/library_writer.h"
#include "resource_compiler/syntax.h"

namespace resource_compiler {

struct Shortcut {
  uint16_t key = 0;
  uint16_t modifiers = 0;

  // The order is needed for the keys of the map of shortcuts.
  friend auto operator<=>(const Shortcut&, const Shortcut&) = default;
};

struct MenuItem {
  Location where;
  std::string text;
  std::string help;
  Shortcut shortcut;
  int command = 0;
  // Zero if the item opens no submenu.
  int submenu = 0;
};

struct Menu {
  FourCharCode type = 0;
  int number = 0;
  std::string title;
  std::vector<MenuItem> items;
};

Menu ReadMenu(const Statement& statement, const Catalog& catalog);

class MenuCompiler {
public:
  MenuCompiler(const Catalog& catalog, LibraryWriter& library) : catalog_(catalog), library_(library) {}

  // Refuses a shortcut that an earlier menu gave to another command.
  void CompileMenu(const Statement& statement);
  void CompileMenuBar(const Statement& statement);
  void CompileCommandName(const Statement& statement);

private:
  void ClaimShortcut(const MenuItem& item);
  void RefuseCircle(const Menu& menu, std::vector<int> path) const;

  const Catalog& catalog_;
  LibraryWriter& library_;
  // The first item to claim each shortcut, kept whole so that a refusal can quote its text and
  // place.
  std::map<Shortcut, MenuItem> shortcuts_;
};

}  // namespace resource_compiler
