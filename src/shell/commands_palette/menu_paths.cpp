/*
 * Translates between command numbers and menu paths by comparing words with the present menu bar.
 * Each lookup first flattens the bar into a list of items, each with its own text and the titles
 * around it, so it follows the menus as they are at that moment. MenuPathOfCommand tests its paths
 * with MatchMenuPath, the same matching that CommandOfMenuPath uses, and so finds the shortest one
 * that leads back.
 */
#include "shell/commands_palette/menu_paths.h"

#include <algorithm>
#include <vector>

#include "codes/shell/commands_palette.h"
#include "foundation/resources/resources.h"
#include "foundation/text/names.h"
#include "foundation/text/text.h"
#include "framework/application/application_base.h"
#include "framework/menus/menu_commands.h"

namespace {

// From the item outwards.
using MenuWords = std::vector<std::string>;

struct BarItem {
  CommandNumber command;
  MenuWords words;
};

struct PathMatch {
  CommandNumber command = kCmdNotFound;
  size_t score = 0;  // how many words agree
  // Another command reached the same score; the first one found stays in place.
  bool ambiguous = false;
};

void CollectBarItems(const platform::Menu& menu, const MenuWords& titles, std::vector<BarItem>& found) {
  for (const platform::MenuItem& item : menu.items) {
    MenuWords words = titles;
    // The item of Undo names what it would undo.
    words.insert(words.begin(),
                 item.command == kCmdUndo ? GetIndexedString(kTextUndoButton) : CleanMenuText(item.text));
    if (item.submenu) {
      CollectBarItems(*item.submenu, words, found);
    } else if (item.command > 0 && !words.front().empty()) {
      found.push_back({item.command, std::move(words)});
    }
  }
}

std::vector<BarItem> AllBarItems() {
  std::vector<BarItem> items;
  for (const platform::Menu* menu : Application().Menus().Bar()) {
    CollectBarItems(*menu, {CleanMenuText(menu->title)}, items);
  }
  return items;
}

MenuWords SplitMenuPath(std::string path) {
  MenuWords words;
  // Only the first two colons divide. "A:B:C:D" gives the item "C:D" in the menus B and A.
  for (size_t colon; words.size() < 2 && (colon = path.find(':')) != path.npos; path.erase(0, colon + 1)) {
    words.push_back(CleanMenuText(path.substr(0, colon)));
  }
  words.push_back(CleanMenuText(path));
  std::ranges::reverse(words);
  return words;
}

PathMatch MatchMenuPath(const std::string& path, const std::vector<BarItem>& items) {
  const MenuWords words = SplitMenuPath(path);
  PathMatch best;
  // The looser second pass runs only if no item has exactly the text. In it the path's item may go
  // on after the menu's text, so "Undo Crop" finds "Undo".
  for (const bool exact : {true, false}) {
    for (const BarItem& item : items) {
      const std::string& text = item.words.front();
      if (!EqualIgnoringCase(exact ? words.front() : FirstCharacters(words.front(), CountCharacters(text)),
                             text)) {
        continue;
      }
      // The titles are compared from the innermost outwards, up to the first that differs. For
      // "Edit:Preferences:Units", an item Units in Preferences in Edit scores 3, and one directly
      // in View scores 1.
      const auto differing = std::mismatch(words.begin() + 1, words.end(), item.words.begin() + 1,
                                           item.words.end(), EqualIgnoringCase);
      const auto score = size_t(differing.first - words.begin());
      // A better score also clears the ambiguity left by weaker matches.
      if (score > best.score) best = {item.command, score};
      if (score == best.score && item.command != best.command) best.ambiguous = true;
    }
    if (best.score > 0) break;
  }
  return best;
}

}  // namespace

std::string CleanMenuText(const std::string& text) {
  return RemoveNameSuffixes(TrimSpaces(StripMenuItemText(text)));
}

std::string MenuPathOfCommand(CommandNumber command) {
  const std::vector<BarItem> items = AllBarItems();
  const auto item = std::ranges::find(items, command, &BarItem::command);
  if (item == items.end()) return {};
  std::string path;
  for (const std::string& word : item->words) {
    // Starts with the item alone and puts one title after another before it, until the path leads
    // back to this command and no other. If none does, the full path is returned.
    path = path.empty() ? word : word + ":" + path;
    const PathMatch match = MatchMenuPath(path, items);
    if (match.command == command && !match.ambiguous) break;
  }
  return path;
}

CommandNumber CommandOfMenuPath(const std::string& path) {
  return MatchMenuPath(path, AllBarItems()).command;
}
