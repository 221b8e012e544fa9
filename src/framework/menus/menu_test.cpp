/*
 * Checks menus from the resource to the user's choice: reading, numbers made from places, the
 * set-up of states, pop-ups and the cleaning of item texts. The menu tests share a small set of
 * resources and run within an application, while the text test needs neither.
 */
#include "framework/menus/menu.h"

#include <gmock/gmock.h>

#include "codes/foundation/resources.h"
#include "framework/menus/menu_commands.h"
#include "framework/testing/application_fixture.h"
#include "resource_compiler/testing/test_resources.h"
#include "testing/expect_failure.h"

namespace {

// Menu 51 hangs both in menu 50, which is in the bar, and in the pop-up menu 800, so one submenu
// serves the tests of set-up and of choice.
class Menus : public ApplicationFixture {
protected:
  const TestResources resources{R"(
    menubar 900 50
    menu 50 "&Size" {
      item 9001 "&Trim" key="Shift+F5" help="Cuts the edges off."
      separator
      submenu 51
    }
    menu 51 "&More" { item 9002 "&Grow" key="Alt+Delete" }
    menu 800 "Units" popup { item "Inches"; item "Centimetres"; submenu 51 }
  )"};
};

TEST_F(Menus, AreReadFromResources) {
  TMenu& menu = GetMenuRecord(50);
  EXPECT_EQ(menu.title, "&Size");
  EXPECT_EQ(menu.ItemAt(1).help, "Cuts the edges off.");
  EXPECT_EQ(menu.ItemAt(1).shortcut, (platform::Shortcut{platform::Key::kF5, {.shift = true}}));
  EXPECT_TRUE(menu.ItemAt(2).isSeparator);
  EXPECT_EQ(menu.ItemAt(3).submenu->items[0].shortcut,
            (platform::Shortcut{platform::Key::kDelete, {.alt = true}}));
  // No menu or pop-up has this number, so both look-ups in the loading come to nothing.
  EXPECT_EQ(FailureCodeOf([] { GetMenuRecord(7777); }), kErrResourceNotFound);
}

TEST_F(Menus, ItemsWithoutACommandAreKnownByTheirPlace) {
  // 12 * 256 + 3 = 3075, made negative.
  EXPECT_EQ(CommandOfPlace({12, 3}), -3075);
  TMenu& menu = GetMenuRecord(800);
  menu.InsertMenuItemAt(1, {.text = "Pixels"});
  // "Centimetres" was second and is now third, and its number has followed.
  EXPECT_EQ(menu.ItemAt(3).command, CommandOfPlace({800, 3}));
  // Takes "Inches" away, which the insertion had moved to second place; "Centimetres" goes back to
  // 2.
  menu.RemoveMenuItemAt(2);

  EnableCommand(menu.ItemAt(2).command, false);
  EXPECT_EQ(GetCommandItemText(menu.ItemAt(2).command), "Centimetres");
  EXPECT_TRUE(menu.ItemAt(1).enabled);
  EXPECT_FALSE(menu.ItemAt(2).enabled);
  // Position 0 addresses the whole menu, so "Pixels" is greyed too.
  EnableCommand(CommandOfPlace({800, 0}), false);
  EXPECT_FALSE(menu.ItemAt(1).enabled);
}

TEST_F(Menus, ASetUpGreysAllAndASubmenuFollowsItsItems) {
  application.SetMenuBar(900);
  SetCommandState(9002, true, true);
  // The set-up begins by clearing, so a state that was set outside it is lost.
  application.UpdateMenusIfStale();
  EXPECT_FALSE(GetMenuRecord(51).ItemAt(1).checked);
  EXPECT_FALSE(GetMenuRecord(50).ItemAt(3).enabled);

  EnableCommand(9002);
  // Enabling the command does not touch the head in menu 50; only this step does.
  application.Menus().EnableSubmenuHeads();
  EXPECT_TRUE(GetMenuRecord(50).ItemAt(3).enabled);
}

TEST_F(Menus, APopUpAnswersThePlaceThatWasChosen) {
  TMenu& menu = GetMenuRecord(800);
  std::optional<MenuPlace> choice;
  platform::Script().ChooseMenu({"More", "Grow"}).Run([&] {
    choice = menu.PopUpMenuAt({100, 100, 120, 200}, 2);
  });
  // The choice was made in the submenu, so the answer names menu 51 and not the menu that was
  // opened.
  EXPECT_EQ(choice, (MenuPlace{51, 1}));
  EXPECT_FALSE(menu.ItemAt(2).checked);
}

TEST(MenuText, StrippingLeavesTheBareWords) {
  const std::pair<const char*, const char*> cases[] = {{"Save &As...\tCtrl+S", "Save As"},
                                                       {"&Open…", "Open"},
                                                       {"Tom && &Ann", "Tom & Ann"},
                                                       {"Odd&", "Odd"},
                                                       {"", ""}};
  for (const auto& [text, words] : cases) EXPECT_EQ(StripMenuItemText(text), words);
  // Escaping gives "R&&&&D && 9", the tab having become a space; stripping halves the marks again.
  EXPECT_EQ(StripMenuItemText(EscapeMenuItemText("R&&D &\t9")), "R&&D & 9");
}

}  // namespace
