/*
 * Drives the whole program with scripted keys, clicks and menu choices and checks what it shows
 * and remembers: alerts, menus, window titles, recent files and saved state. Where real photos are
 * not needed, an opener is put in that makes an empty titled window for a path, so that files can
 * be followed from the command line or a menu to the window list. State is read between scripts.
 */
#include <gmock/gmock.h>

#include <memory>
#include <set>
#include <utility>

#include "app/testing/program_fixture.h"
#include "codes/app.h"
#include "foundation/settings/recent_files.h"
#include "foundation/text/text.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/window.h"
#include "framework/windows/window_list.h"
#include "shell/preferences_record.h"

namespace {

using platform::Key;
using platform::KeyFor;
using platform::Script;
using testing::ElementsAre;
using testing::IsEmpty;

// A window with a title. Closing it takes it off the window list, but the object stays with its
// opener.
class TEmptyDocument : public TWindowOwner {
public:
  explicit TEmptyDocument(const std::string& name) : TWindowOwner(&Application()) {
    window_.SetTitle(name);
    window_.Show();
  }
  void WindowWantsToClose(TWindow& window) override { window.Close(); }

private:
  TWindow window_{{.resizable = true}, {200, 300}, this};
};

// Opens anything as an empty window, except what is called "bad".
class EmptyOpener : public PhotoOpener {
public:
  bool CanOpen() const override { return true; }
  void ChooseAndOpen() override { OpenPath("/photos/Tom & Ann.jpg"); }
  void OpenPath(const std::filesystem::path& path) override {
    // Fails before the window and the recent entry are made, so that a bad file leaves neither
    // behind.
    if (path.stem() == "bad") RaiseFailure(kErrEndOfFile);
    documents_.push_back(std::make_unique<TEmptyDocument>(path.filename()));
    AddRecentFile(path);
  }

private:
  std::vector<std::unique_ptr<TEmptyDocument>> documents_;
};

std::vector<std::string> OpenTitles() {
  std::vector<std::string> titles;
  for (const TWindow* window : DocumentWindows()) titles.push_back(window->GetTitle());
  return titles;
}

class ProgramTest : public ProgramFixture {
protected:
  // The opener can only be set once the program exists. That is still in time for the arguments,
  // which Start merely posts and the next Play carries out.
  void StartWithEmptyOpener(std::vector<std::string> arguments = {}) {
    Start(std::move(arguments));
    program->Editor().SetPhotoOpener(std::make_unique<EmptyOpener>());
  }
};

TEST_F(ProgramTest, RunsFromStartToCloseAndRemembersItsState) {
  // A blank and "-t" within the name: the alert must show it whole, as one file and not as an
  // option.
  Start({"my-trip -t.jpg"});
  Play(Script()
           .ExpectText("my-trip -t.jpg")
           .Press(Key::kReturn)
           .ExpectText("Open a photo")
           .ChooseMenu({"Help", "About Quillamoren Brevanto"})
           .ExpectText("Version 1.0.1")
           .Do([&] { program->Frame().OnCloseRequest(); })
           .Click("Close")
           .ChooseMenuByKeyboard({"View", "Hide Status Line"})
           .ResizeFrame({500, 700}));
  EXPECT_EQ(reportedAlerts.size(), 1u);
  // The request to close came while the About box was open and must not have ended the program.
  EXPECT_FALSE(platform::IsQuitting());
  EXPECT_FALSE(program->Frame().IsStatusLineShown());
  const platform::FramePlacement placement = program->Frame().Placement();
  PreferencesRecord preferences = GetPreferences();
  preferences.rulerUnit = RulerUnit::kPoints;
  ApplyPreferences(preferences);

  Play(Script().Close());
  EXPECT_TRUE(platform::IsQuitting());
  End();

  // Wipes the values in memory, so that those compared below can only have come from what End
  // saved.
  ApplyPreferences({});
  Start();
  EXPECT_EQ(program->Frame().Placement(), placement);
  EXPECT_EQ(GetPreferences(), preferences);
  Play(Script().ChooseMenu({"View", "Show Status Line"}).Press(KeyFor('q'), {.control = true}));
  EXPECT_TRUE(program->Frame().IsStatusLineShown());
  EXPECT_TRUE(platform::IsQuitting());
}

TEST_F(ProgramTest, EveryMenuItemExplainsItselfAndHasKeysOfItsOwn) {
  Start();
  Settle();
  std::set<std::string> shortcuts;
  for (const platform::Menu* menu : Application().Menus().Bar()) {
    // Mnemonics need to differ only within one menu, shortcuts across the whole bar.
    std::set<std::string> mnemonics;
    for (const platform::MenuItem& item : menu->items) {
      if (item.isSeparator) continue;
      SCOPED_TRACE(item.text);
      EXPECT_THAT(item.help, testing::EndsWith("."));
      program->Frame().OnMenuHighlight(&item);
      EXPECT_THAT(platform::VisibleTexts(), testing::Contains(item.help));
      // Takes the "&" and the letter after it, in upper case: "Cu&t" gives "&T". Without a "&",
      // substr throws and the test fails.
      EXPECT_TRUE(mnemonics.insert(UpperCase(item.text.substr(item.text.find('&'), 2))).second);
      const std::string shortcut = platform::ShortcutText(item.shortcut);
      EXPECT_TRUE(shortcut.empty() || shortcuts.insert(shortcut).second);
    }
  }
}

TEST_F(ProgramTest, AFileThatFailsIsNamedAndTheOthersStillOpen) {
  StartWithEmptyOpener({"a.jpg", "bad.jpg", "b.jpg"});
  Play(Script().ExpectText("bad.jpg").Press(Key::kReturn));
  EXPECT_EQ(reportedAlerts.size(), 1u);
  EXPECT_THAT(OpenTitles(), ElementsAre("a.jpg", "b.jpg"));
}

TEST_F(ProgramTest, MenusListTheWindowsAndTheRecentFiles) {
  StartWithEmptyOpener({"/a.jpg"});
  Play(Script().Press(KeyFor('o'), {.control = true}).ChooseMenu({"Window", "1 a.jpg"}));
  EXPECT_EQ(ActiveDocumentWindow()->GetTitle(), "a.jpg");
  const auto& windowItems = GetMenuRecord(kMenuWindow).items;
  // The first "&" marks the key 2; the doubled one stands for a real "&" in the title.
  EXPECT_EQ(windowItems.back().text, "&2 Tom && Ann.jpg");
  EXPECT_FALSE(windowItems.back().checked);
  EXPECT_TRUE(windowItems.end()[-2].checked);

  Play(Script().ChooseMenu({"Window", "Close All"}));
  EXPECT_THAT(OpenTitles(), IsEmpty());
  EXPECT_EQ(windowItems.back().command, kCmdCloseAll);
  EXPECT_FALSE(IsCommandEnabled(kCmdCloseAll));

  // The newest file comes first, so a.jpg, opened before the other, is number 2.
  Play(Script().ChooseMenu({"File", "2 /a.jpg"}));
  EXPECT_THAT(OpenTitles(), ElementsAre("a.jpg"));
  EXPECT_EQ(GetMenuRecord(kMenuFile).items.back().command, kCmdQuit);
}

TEST_F(ProgramTest, FilesOfALaterStartWaitUntilTheDialogIsClosed) {
  StartWithEmptyOpener();
  Play(Script()
           .ChooseMenu({"Help", "About Quillamoren Brevanto"})
           .ExpectText("Version")
           .Do([&] {
             // The name is relative to the folder given with it, hence "/photos/late.jpg" below.
             // Nothing may open before the click on Close.
             program->TakeOver({"/photos", {"late.jpg"}});
           })
           .Do([] { EXPECT_THAT(OpenTitles(), IsEmpty()); })
           .Click("Close"));
  EXPECT_THAT(OpenTitles(), ElementsAre("late.jpg"));
  EXPECT_THAT(GetRecentFiles(), ElementsAre("/photos/late.jpg"));
}

}  // namespace
