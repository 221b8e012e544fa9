/*
 * Passes questions and changes about commands on to the one TMenuList, which keeps enabling,
 * checking and reasons by number. Texts are different: they live in the items alone, so they are
 * read and written there. Two helpers turn item texts into plain words and back.
 */
#include "framework/menus/menu_commands.h"

#include <vector>

#include "foundation/resources/resources.h"
#include "framework/menus/menu_list.h"

namespace {

// The list must exist by now; only InvalidateMenuState copes without one.
TMenuList& Menus() {
  return *TMenuList::Instance();
}

std::vector<platform::MenuItem*> ItemsOf(CommandNumber command) {
  return Menus().ItemsOf(command);
}

}  // namespace

void EnableCommand(CommandNumber command, bool enabled) {
  Menus().SetEnabled(command, enabled);
}

void GreyCommand(CommandNumber command, AlertNumber why) {
  Menus().Grey(command, why);
}

void SetCommandState(CommandNumber command, bool enabled, bool checked) {
  EnableCommand(command, enabled);
  Menus().SetChecked(command, checked);
}

void SetCommandText(CommandNumber command, std::string_view text) {
  // With no item for the command, the text goes nowhere and is not kept for later.
  for (platform::MenuItem* item : ItemsOf(command)) item->text = text;
}

void SetCommandText(CommandNumber command, ListItem text) {
  SetCommandText(command, GetIndexedString(text));
}

bool IsCommandEnabled(CommandNumber command) {
  return Menus().IsEnabled(command);
}

bool IsCommandChecked(CommandNumber command) {
  return Menus().IsChecked(command);
}

AlertNumber WhyCommandIsGreyed(CommandNumber command) {
  return Menus().WhyGreyed(command);
}

std::string GetCommandItemText(CommandNumber command) {
  const auto items = ItemsOf(command);
  return items.empty() ? std::string() : items.front()->text;
}

std::string StripMenuItemText(std::string_view text) {
  // The shortcut goes first, since the dots of "Save &As...\tCtrl+S" end the text only after that.
  text = text.substr(0, text.find('\t'));
  for (const std::string_view dots : {"...", "…"}) {
    if (text.ends_with(dots)) text.remove_suffix(dots.size());
  }
  std::string words;
  for (size_t i = 0; i < text.size(); ++i) {
    // Skips the mark and takes the next character as it is, so "&&" leaves one "&", and a lone
    // mark at the end vanishes.
    if (text[i] == '&' && ++i == text.size()) break;
    words += text[i];
  }
  return words;
}

std::string EscapeMenuItemText(std::string_view text) {
  std::string escaped;
  for (const char character : text) {
    if (character == '&') escaped += '&';
    escaped += character == '\t' ? ' ' : character;  // a tab would start the column of shortcuts
  }
  return escaped;
}

void InvalidateMenuState() {
  if (TMenuList* menus = TMenuList::Instance()) menus->MarkStale();
}
