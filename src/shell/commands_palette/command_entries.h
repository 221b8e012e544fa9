#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "codes/types.h"

class TByteReader;
class TByteWriter;

// One button of the Commands palette.
struct CommandEntry {
  CommandNumber command = 0;
  int16_t key = 0;  // 2 to 15 for a function key, negative with Shift
  int16_t color = 0;
  bool useMenuName = true;
  std::string name = {};
  std::string menuPath = {};
  bool enabled = false;  // not stored

  friend bool operator==(const CommandEntry&, const CommandEntry&) = default;
};

using CommandEntries = std::vector<CommandEntry>;

inline constexpr size_t kMostCommandEntries = 200;

CommandEntries DefaultCommandEntries();
// As many as there is room for. One whose key is taken comes without it.
void AppendCommandEntries(CommandEntries& entries, const CommandEntries& more);

// Takes names and states from the menus. Answers whether any has changed.
bool RefreshCommandEntries(CommandEntries& entries);
// Where number and path disagree the path wins, if it leads anywhere.
void ResolveCommandEntries(CommandEntries& entries);

// As the preferences hold them.
CommandEntries ReadCommandEntries(TByteReader& reader);
void WriteCommandEntries(TByteWriter& writer, const CommandEntries& entries);
// A file of them.
CommandEntries ReadCommandSet(TByteReader& reader);
void WriteCommandSet(TByteWriter& writer, const CommandEntries& entries);
