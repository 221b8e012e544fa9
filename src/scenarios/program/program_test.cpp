/*
 * Takes the whole program through its life: started with a photo's name, closed, started again,
 * and broken off after a failure. The frame's placement and the preferences are noted before the
 * first run ends and compared in the second, so they have to come back from what was stored.
 * Another test walks through the menus and checks the help, access key and shortcut of their
 * items.
 */
#include <gmock/gmock.h>

#include <set>
#include <thread>

#include "app/testing/program_fixture.h"
#include "codes/app.h"
#include "codes/menus.h"
#include "foundation/text/text.h"
#include "framework/features/features.h"
#include "platform/event_loop.h"
#include "shell/preferences_record.h"

namespace {

using platform::Key;
using platform::KeyFor;
using platform::Script;

using ProgramTest = ProgramFixture;

TEST_F(ProgramTest, RunsFromStartToCloseAndRemembersItsState) {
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
  // The one alert is about the file named at the start, which is not there. A close request under
  // the open dialog must not quit the program.
  EXPECT_EQ(reportedAlerts.size(), 1u);
  EXPECT_FALSE(platform::IsQuitting());
  EXPECT_FALSE(program->Frame().IsStatusLineShown());
  const platform::FramePlacement placement = program->Frame().Placement();
  PreferencesRecord preferences = GetPreferences();
  preferences.rulerUnit = RulerUnit::kPoints;
  ApplyPreferences(preferences);

  Play(Script().Close());
  EXPECT_TRUE(platform::IsQuitting());
  End();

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
  std::vector<platform::Menu*> menus = Application().Menus().Bar();
  while (!menus.empty()) {
    const platform::Menu* menu = menus.back();
    menus.pop_back();
    std::set<std::string> mnemonics;
    for (const platform::MenuItem& item : menu->items) {
      if (item.isSeparator) continue;
      if (item.submenu) menus.push_back(item.submenu.Get());
      SCOPED_TRACE(item.text);
      EXPECT_THAT(item.help, testing::EndsWith("."));
      program->Frame().OnMenuHighlight(&item);
      EXPECT_THAT(platform::VisibleTexts(), testing::Contains(item.help));
      // There are more filters than letters.
      if (menu != &GetMenuRecord(kMenuAllFilters)) {
        // Takes '&' and the letter after it, such as "&O", in capitals, and each such pair may
        // come once in a menu. An item without '&' makes substr throw, which fails the test too.
        EXPECT_TRUE(mnemonics.insert(UpperCase(item.text.substr(item.text.find('&'), 2))).second);
      }
      const std::string shortcut = platform::ShortcutText(item.shortcut);
      EXPECT_TRUE(shortcut.empty() || shortcuts.insert(shortcut).second);
    }
  }
}

TEST_F(ProgramTest, AFailureLeavesNoThreadWaitingForTheLoop) {
  Start();
  // A jthread joins when it is destroyed, so a question to the loop that stayed unanswered would
  // hang the test.
  GetFeatures().Keep<std::jthread>(
      [] { std::ignore = Protect([] { platform::AskLoop([] { return true; }); }); });
  Abandon();
}

}  // namespace
