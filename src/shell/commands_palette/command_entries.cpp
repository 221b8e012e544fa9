/*
 * Keeps the list of buttons behind the Commands palette: fills in names and states from the menus,
 * brings command numbers and menu paths together, merges lists, and reads and writes them.
 * ResolveCommandEntries has to run before RefreshCommandEntries on a list from a file, because
 * names and states are looked up by the number that resolving settles. Preferences and command set
 * files share one entry format, which the file precedes with a version.
 */
#include "shell/commands_palette/command_entries.h"

#include <algorithm>
#include <cstdlib>

#include "codes/shell/commands_palette.h"
#include "core/failure.h"
#include "foundation/resources/resources.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "foundation/text/text.h"
#include "framework/menus/menu_commands.h"
#include "shell/commands_palette/menu_paths.h"

namespace {

constexpr int16_t kCommandSetVersion = 2;
constexpr int16_t kPathsOnlyVersion = 1;
// An old set has no count in front: this many strings are read, whatever they hold.
constexpr int kPathsInOldSet = 30;

std::string CutToEntryLength(const std::string& text) {
  return FirstCharacters(text, 63);
}

// The menu item of Undo also tells what it would undo or redo. The button shows just the bare
// word, so its name does not change with each action.
std::string ButtonNameOf(CommandNumber command) {
  const std::string text = CleanMenuText(GetCommandItemText(command));
  if (command != kCmdUndo) return CutToEntryLength(text);
  const std::string redo = GetIndexedString(kTextRedoButton);
  return text.starts_with(redo) ? redo : GetIndexedString(kTextUndoButton);
}

void ResolveByPath(CommandEntry& entry) {
  const CommandNumber resolved = CommandOfMenuPath(entry.menuPath);
  if (resolved != kCmdNotFound) {
    // A path that leads nowhere still leaves a number that has a menu text in force. Only when
    // both fail is the entry marked as not found.
    entry.command = resolved;
  } else if (entry.command <= 0 || GetCommandItemText(entry.command).empty()) {
    entry.command = kCmdNotFound;
    // Otherwise the next refresh would replace the stored name with the text of a command that
    // does not exist.
    entry.useMenuName = false;
    if (entry.name.empty()) entry.name = entry.menuPath;
  }
}

}  // namespace

// Undo gets no function key; the others have F2 to F9. Names stay empty until
// RefreshCommandEntries fills them in.
CommandEntries DefaultCommandEntries() {
  // The last five: all tips, no tips, the Layers and Selection palettes, full menus.
  return {{kCmdUndo}, {kCmdCut, 2}, {kCmdCopy, 3}, {kCmdPaste, 4}, {23000, 5},
          {23001, 6}, {1098, 7},    {10759, 8},    {10150, 9}};
}

void AppendCommandEntries(CommandEntries& entries, const CommandEntries& more) {
  for (CommandEntry entry : more) {
    if (entries.size() >= kMostCommandEntries) return;
    const auto hasKey = [&](const CommandEntry& old) {
      // An entry whose command was not found does not hold on to its key. As the list grows within
      // the loop, two new entries with the same key are caught too: the second loses it.
      return old.key == entry.key && old.command != kCmdNotFound;
    };
    if (std::ranges::any_of(entries, hasKey)) entry.key = 0;
    entries.push_back(std::move(entry));
  }
}

bool RefreshCommandEntries(CommandEntries& entries) {
  const CommandEntries before = entries;
  for (CommandEntry& entry : entries) {
    // Undo is renamed even with useMenuName off, since its button has to switch between Undo and
    // Redo.
    if (entry.useMenuName || entry.command == kCmdUndo) entry.name = ButtonNameOf(entry.command);
    entry.enabled = entry.command > 0 && entry.command != kCmdNotFound && IsCommandEnabled(entry.command);
  }
  return entries != before;
}

void ResolveCommandEntries(CommandEntries& entries) {
  for (CommandEntry& entry : entries) {
    if (!entry.menuPath.empty() && entry.menuPath != MenuPathOfCommand(entry.command)) ResolveByPath(entry);
    // An entry that was not found keeps its old path, so a later call can try it again.
    if (entry.command != kCmdNotFound) entry.menuPath = CutToEntryLength(MenuPathOfCommand(entry.command));
  }
}

CommandEntries ReadCommandEntries(TByteReader& reader) {
  CommandEntries entries;
  for (int left = reader.ReadShort(); left > 0; --left) {
    // Braces evaluate their initializers from left to right, so the reads follow the order in
    // which WriteCommandEntries writes. Moving a field in CommandEntry would change the stored
    // format.
    CommandEntry entry = {.command = reader.ReadLong(),
                          .key = reader.ReadShort(),
                          .color = reader.ReadShort(),
                          .useMenuName = reader.ReadBoolean(),
                          .name = CutToEntryLength(reader.ReadCountedString()),
                          .menuPath = CutToEntryLength(reader.ReadCountedString())};
    // 1, -1 and 16 all become 0, which means no key.
    if (std::abs(entry.key) < 2 || std::abs(entry.key) > 15) entry.key = 0;
    // Entries beyond the limit are read and dropped, so that the reader still ends up behind the
    // list.
    if (entries.size() < kMostCommandEntries) entries.push_back(std::move(entry));
  }
  return entries;
}

void WriteCommandEntries(TByteWriter& writer, const CommandEntries& entries) {
  writer.WriteShort(uint16_t(entries.size()));
  for (const CommandEntry& entry : entries) {
    writer.WriteLong(entry.command);
    writer.WriteShort(entry.key);
    writer.WriteShort(entry.color);
    writer.WriteBoolean(entry.useMenuName);
    writer.WriteCountedString(entry.name);
    writer.WriteCountedString(entry.menuPath);
  }
}

CommandEntries ReadCommandSet(TByteReader& reader) {
  const int16_t version = reader.ReadShort();
  if (version == kCommandSetVersion) return ReadCommandEntries(reader);
  if (version != kPathsOnlyVersion) RaiseFailure(kErrDamagedData);

  CommandEntries entries;
  for (int index = 0; index < kPathsInOldSet; ++index) {
    const std::string path = CutToEntryLength(reader.ReadCountedString());
    const CommandNumber command = CommandOfMenuPath(path);
    // The old format has no number to fall back on, so a path that leads nowhere is left out.
    if (command == kCmdNotFound) continue;
    entries.push_back({.command = command, .useMenuName = false, .name = path, .menuPath = path});
  }
  return entries;
}

void WriteCommandSet(TByteWriter& writer, const CommandEntries& entries) {
  writer.WriteShort(kCommandSetVersion);
  WriteCommandEntries(writer, entries);
}
