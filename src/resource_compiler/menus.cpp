/*
 * Compiles menus, menu bars and the names of commands. A menu statement is read into a Menu,
 * checked for submenus that lead back to it, and then written item by item, while its shortcuts
 * are claimed in a map that lasts as long as the MenuCompiler. ReadMenu also reads the submenus
 * that the check follows, so it must not claim or write anything itself.
 */
#include "resource_compiler/menus.h"

#include <algorithm>
#include <cctype>
#include <optional>

#include "foundation/resources/records.h"

namespace resource_compiler {
namespace {

constexpr int kFunctionKeyCount = 12;

constexpr Choice kModifiers[] = {{"Ctrl+", kMenuControl}, {"Shift+", kMenuShift}, {"Alt+", kMenuAlt}};
constexpr Choice kNamedKeys[] = {{"Backspace", kMenuKeyBackspace},
                                 {"Delete", kMenuKeyDelete},
                                 {"Enter", kMenuKeyEnter},
                                 {"Escape", kMenuKeyEscape},
                                 {"Tab", kMenuKeyTab},
                                 {"Space", ' '},
                                 {"Home", kMenuKeyHome},
                                 {"End", kMenuKeyEnd},
                                 {"PageUp", kMenuKeyPageUp},
                                 {"PageDown", kMenuKeyPageDown},
                                 {"Left", kMenuKeyLeft},
                                 {"Right", kMenuKeyRight},
                                 {"Up", kMenuKeyUp},
                                 {"Down", kMenuKeyDown}};

std::optional<int> KeyNamed(std::string_view name) {
  // Letters are raised to upper case, so "Ctrl+s" and "Ctrl+S" are one shortcut. A blank is not a
  // graphic character and has to be written as "Space".
  if (name.size() == 1 && std::isgraph(static_cast<unsigned char>(name[0]))) return std::toupper(name[0]);
  for (int index = 0; index < kFunctionKeyCount; ++index) {
    if (name == "F" + std::to_string(index + 1)) return kMenuKeyF1 + index;
  }
  const auto named = std::ranges::find(kNamedKeys, name, &Choice::word);
  if (named == std::end(kNamedKeys)) return std::nullopt;
  return named->value;
}

// Takes off one modifier and parses the rest in the same way, so modifiers may come in any order.
// "Ctrl++" leaves "+", which is a key; "Shift+Alt+F12" becomes kMenuKeyF1 + 11 with both
// modifiers; "Ctrl+" alone leaves nothing and is refused.
Shortcut ParseShortcut(std::string_view text, const Location& where) {
  for (const auto& [prefix, modifier] : kModifiers) {
    if (!text.starts_with(prefix)) continue;
    Shortcut shortcut = ParseShortcut(text.substr(prefix.size()), where);
    shortcut.modifiers |= modifier;
    return shortcut;
  }
  const auto key = KeyNamed(text);
  if (!key)
    Refuse(where, "\"" + std::string(text) + "\" is no key; write it like \"Ctrl+Shift+S\" or \"F5\"");
  return {static_cast<uint16_t>(*key)};
}

MenuItem ReadItem(const Statement& line, const Catalog& catalog) {
  Arguments arguments = catalog.ArgumentsOf(line);
  MenuItem item{line.where};
  if (line.keyword == "separator") {
    item.text = "-";
  } else if (line.keyword == "submenu") {
    item.submenu = arguments.RequireNumber(kMenuKind.number);
    const Statement& submenu = catalog.Require(kMenuKind, item.submenu, line.where);
    // The title of the submenu stands in for a missing text. It is read in either case, because
    // the argument of value_or is evaluated first.
    item.text = arguments.TakeText().value_or(catalog.ArgumentsOf(submenu).RequireText());
    item.help = arguments.TakeText("help").value_or("");
  } else if (line.keyword == "item") {
    item.command = arguments.TakeNumber(kCommandKind.number).value_or(0);
    item.text = arguments.RequireText();
    if (item.text.starts_with('-'))
      Refuse(line.where, "a text that starts with - is a separator; start it with −");
    if (const auto key = arguments.TakeText("key")) item.shortcut = ParseShortcut(*key, line.where);
    item.help = arguments.TakeText("help").value_or("");
  } else {
    RefuseKeyword(line, "item, separator or submenu");
  }
  arguments.Finish();
  return item;
}

// The order is the format of the record: a reader takes the fields one by one and skips the four
// zeros between modifiers and command.
void WriteItem(const MenuItem& item, RecordWriter& record) {
  record.WriteTerminatedText(item.text);
  record.Write16(item.shortcut.key);
  record.Write16(item.shortcut.modifiers);
  record.WriteZeros(4);
  record.Write16(item.command);
  record.Write16(item.submenu);
  record.WriteTerminatedText(item.help);
}

}  // namespace

Menu ReadMenu(const Statement& statement, const Catalog& catalog) {
  Arguments arguments = catalog.ArgumentsOf(statement);
  Menu menu{.number = arguments.RequireNumber(kMenuKind.number), .title = arguments.RequireText()};
  menu.type = arguments.TakeFlag("popup") ? kPopupMenuResource : kMenuResource;
  for (const Statement& line : arguments.TakeBlock()) menu.items.push_back(ReadItem(line, catalog));
  arguments.Finish();
  return menu;
}

void MenuCompiler::CompileMenu(const Statement& statement) {
  const Menu menu = ReadMenu(statement, catalog_);
  RefuseCircle(menu, {});
  RecordWriter record;
  record.Write16(std::ssize(menu.items));
  for (const MenuItem& item : menu.items) {
    // A key of 0 means no shortcut. Without this test, items that have none would all claim the
    // same one.
    if (item.shortcut.key != 0) ClaimShortcut(item);
    WriteItem(item, record);
  }
  library_.Add(menu.type, menu.number, record, menu.title);
}

void MenuCompiler::CompileMenuBar(const Statement& statement) {
  Arguments arguments = catalog_.ArgumentsOf(statement);
  const int number = arguments.RequireNumber(kMenuBarKind.number);
  RecordWriter record;
  while (const auto menu = arguments.TakeNumber(kMenuKind.number)) {
    catalog_.Require(kMenuKind, *menu, statement.where);
    record.Write16(*menu);
  }
  // Zero ends the list, as no count is written: a bar with only menu 9001 is 0x29, 0x23, 0, 0.
  record.Write16(0);
  arguments.Finish();
  library_.Add(kMenuBarResource, number, record);
}

void MenuCompiler::CompileCommandName(const Statement& statement) {
  Arguments arguments = catalog_.ArgumentsOf(statement);
  const int number = arguments.RequireNumber(kCommandKind.number);
  const std::string name = arguments.RequireText();
  arguments.Finish();
  // The record itself is empty; the text is stored as the name of the resource.
  library_.Add(kCommandNameResource, number, RecordWriter(), name);
}

void MenuCompiler::ClaimShortcut(const MenuItem& item) {
  const auto [owner, isNew] = shortcuts_.emplace(item.shortcut, item);
  // A failed emplace leaves the first owner in the map. Command 70 may have the same key in two
  // menus, but 70 and 71 may not share one, nor may two items without a command.
  if (isNew || (item.command != 0 && item.command == owner->second.command)) return;
  Refuse(item.where, "this key belongs to \"" + owner->second.text + "\" (" + owner->second.where.Text() +
                         "); choose another");
}

// The path holds the menus from the outermost down to this one, and is copied for each branch.
// Thus 9001, 9002, 9001 is refused, while a submenu that occurs twice side by side is not. The
// test comes before the descent, which would otherwise never end.
void MenuCompiler::RefuseCircle(const Menu& menu, std::vector<int> path) const {
  path.push_back(menu.number);
  for (const MenuItem& item : menu.items) {
    if (item.submenu == 0) continue;
    if (std::ranges::count(path, item.submenu) > 0) {
      Refuse(item.where, "this menu would lie inside itself; name another submenu");
    }
    RefuseCircle(ReadMenu(catalog_.Require(kMenuKind, item.submenu, item.where), catalog_), path);
  }
}

}  // namespace resource_compiler
