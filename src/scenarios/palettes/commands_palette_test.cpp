/*
 * Drives the Commands palette through its menu, its buttons and the function keys, and checks what
 * happens to the photo or to the saved set. A test builds entries, writes them to a file with
 * FileOf and Load, and lets the palette read that file. SavedEntries goes the other way: it has
 * the palette save its set and reads the file back, so the entries are compared without looking
 * inside the palette. Both build their steps in one shared script, and nothing happens in the
 * application until that script is handed to Play.
 */
#include "codes/shell/commands_palette.h"

#include <gtest/gtest.h>

#include "app/testing/editor_fixture.h"
#include "codes/commands/canvas.h"
#include "codes/tools/navigation.h"
#include "document/view/image_view.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/file_replacement.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "shell/commands_palette/command_entries.h"

namespace {

class CommandsPaletteTest : public EditorFixture {
protected:
  void SetUp() override {
    OpenPhoto({"rg"}, 40);
    Play(Script().ChooseMenu({"View", "Palettes", "Show Commands"}));
  }

  // Returns a reference to the member script so that callers can chain further steps; a local
  // script would be gone by then.
  Script& ChooseInPalette(const std::string& item) {
    return script_.Click(platform::Named("Commands menu")).ChooseMenu({item});
  }

  // The file is written at once but read only when the script is played. Each call overwrites the
  // same file, so play one load before preparing the next.
  Script& Load(const std::string& item, const std::vector<uint8_t>& file) {
    ReplaceFileContents(home.Path() / "set.ocm", file);
    return ChooseInPalette(item)
        .ExpectText(item == "Append Commands" ? "Append commands" : "Load settings")
        .Type((home.Path() / "set.ocm").string() + "\n");
  }

  static std::vector<uint8_t> FileOf(const CommandEntries& entries) {
    std::vector<uint8_t> file;
    TByteWriter writer(file);
    WriteCommandSet(writer, entries);
    return file;
  }

  // Plays a script of its own, so it cannot be used while another is being put together. The
  // counter gives every save a new name, and the palette itself adds ".ocm" to the path that was
  // typed.
  CommandEntries SavedEntries() {
    const std::string path = home.Path() / ("saved" + std::to_string(++saves_));
    Play(ChooseInPalette("Save Commands").Type(path + "\n"));
    const std::vector<uint8_t> file = ReadFileContents(path + ".ocm");
    TByteReader reader(file);
    return ReadCommandSet(reader);
  }

private:
  Script script_;
  int saves_ = 0;
};

TEST_F(CommandsPaletteTest, ButtonsKeysAndThePopUpSendTheirCommandsAndLastUntilTheNextRun) {
  // A negative key stands for Shift: -6 is Shift+F6. That is why plain F6 below leaves the photo
  // as it is.
  Play(Load("Load Commands", FileOf({{kCmdUndo}, {kCmdFlipHorizontal, -6, 4}})).ExpectGreyed("Undo"));
  Play(Script().Click("Flip Left to Right"));
  ExpectPhoto({"gr"});
  Play(Script().Click("Undo").ExpectEnabled("Redo").Press(platform::Key::kF6));
  ExpectPhoto({"rg"});
  Play(Script().Press(platform::Key::kF6, {.shift = true}));
  ExpectPhoto({"gr"});

  // Ending the application and opening a photo again shows that the loaded set was kept for the
  // next run.
  End();
  OpenPhoto({"rg"}, 40);
  Play(Script()
           .Click(platform::Named("Flip Left to Right"), {}, platform::MouseButton::kRight)
           .ChooseMenu({"Flip Left to Right"}));
  ExpectPhoto({"gr"});
}

TEST_F(CommandsPaletteTest, AltTellsTheCommandsOfThePopUpToo) {
  Play(Load("Load Commands", FileOf({{kCmdZoomIn}})));
  const platform::Spot button = platform::Named("Zoom In");
  // Alt is held down from before the click until after the choice, because the pop-up sends its
  // command only when the item is chosen.
  Play(Script()
           .KeyDown(platform::Key::kAlt)
           .Click(button, {.alt = true}, platform::MouseButton::kRight)
           .ChooseMenu({"Zoom In"})
           .KeyUp(platform::Key::kAlt));
  EXPECT_EQ(ActiveImageView()->Magnification(), kMaxMagnification);
}

TEST_F(CommandsPaletteTest, PathsMendNumbersAndAppendingKeepsTheOldKeys) {
  const size_t defaults = SavedEntries().size();
  // The first number is unknown, so the last part of the path finds the command, whatever its case
  // and dots. The second number is known and wins over the outdated name. The third has neither,
  // so it keeps its name and key but has no command.
  Play(Load("Append Commands", FileOf({{.command = 77777, .key = 3, .menuPath = "orientation: turn right..."},
                                       {.command = kCmdRotateLeft, .key = 16, .menuPath = "An older name"},
                                       {.command = 77777, .key = -2, .menuPath = "Make Tea"}})));
  const CommandEntries saved = SavedEntries();
  const CommandEntries wanted = {{kCmdRotateRight, 0, 0, true, "Turn Right", "Turn Right"},
                                 {kCmdRotateLeft, 0, 0, true, "Turn Left", "Turn Left"},
                                 {kCmdNotFound, -2, 0, false, "Make Tea", "Make Tea"}};
  // Appended entries come after the existing ones, so just the tail is compared. Keys 3 and 16 are
  // dropped and -2 stays.
  EXPECT_TRUE(CommandEntries(saved.begin() + ptrdiff_t(defaults), saved.end()) == wanted);

  Play(Load("Load Commands", FileOf(CommandEntries(250, {kCmdUndo}))));
  EXPECT_EQ(SavedEntries().size(), kMostCommandEntries);
  Play(ChooseInPalette("Reset Commands").ExpectText("is full").Click("Replace"));
  EXPECT_EQ(SavedEntries().size(), defaults);
}

TEST_F(CommandsPaletteTest, AnOldFileIsReadAndADamagedOneCostsNothing) {
  // The 9 counts the letters of the name that follows, and the command is found by that name.
  std::vector<uint8_t> old = {0, 1, 9, 'T', 'u', 'r', 'n', ' ', 'L', 'e', 'f', 't', 1, '?'};
  old.resize(old.size() + 28);
  Play(Load("Load Commands", old));
  const CommandEntries before = SavedEntries();
  EXPECT_TRUE(before == (CommandEntries{{kCmdRotateLeft, 0, 0, false, "Turn Left", "Turn Left"}}));

  for (const std::vector<uint8_t>& damaged : {std::vector<uint8_t>{0, 3, 0, 0}, {0, 2, 0, 1, 0}}) {
    Play(Load("Load Commands", damaged).ExpectText("load the commands").Click("OK"));
    // The set must stay whole when reading fails, so it may not be replaced before the file has
    // been read to its end.
    EXPECT_TRUE(SavedEntries() == before);
  }
}

}  // namespace
