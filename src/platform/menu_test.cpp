/*
 * Drives the menu bar, submenus, shortcuts and pop-up menus through scripted input, and checks
 * what the user would see and which commands arrive. The steps of a script are gathered first and
 * carried out by Run, so whatever must happen between two of them sits in a Do step. Chosen
 * commands show up in the log as "command" and the number that the item was given. The tests share
 * one small menu tree and change its data in place.
 */
#include "platform/menu.h"

#include <gmock/gmock.h>

#include <QAccessible>
#include <QApplication>
#include <QWidget>

#include "platform/controls/text_fields.h"
#include "platform/desktop.h"
#include "platform/look.h"
#include "platform/testing/finder.h"
#include "platform/testing/probes.h"

namespace platform {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

constexpr Modifiers kControl{.control = true};

MenuItem Item(const std::string& text, CommandNumber command, Shortcut shortcut = {}) {
  MenuItem item{.text = text, .command = command, .shortcut = shortcut};
  item.help = "Help for " + std::to_string(command);
  return item;
}

// Builds an Edit menu with Copy (1), a separator, Turn (2) and a Zoom submenu that holds In (3)
// and Brush (4). The tests address the items by index, so Turn is items[2] and Zoom is items[3];
// the expected commands and help texts follow from these numbers.
class MenuTest : public ProbeFixture {
protected:
  MenuTest() {
    zoom.items = {Item("&In", 3, {KeyFor('+'), kControl}), Item("&Brush", 4, {KeyFor('B')})};
    edit.title = "&Edit";
    edit.items = {Item("&Copy", 1, {KeyFor('C'), kControl}),
                  {.isSeparator = true},
                  Item("&Turn...", 2, {KeyFor('T'), kControl}),
                  {.text = "&Zoom", .submenu = &zoom}};
    frame.SetMenuBar({&edit});
  }

  Menu zoom;
  Menu edit;
};

TEST_F(MenuTest, WhatHoldsNoItemIsNotShown) {
  zoom.title = "&Zoom";
  // A lone separator counts as no item, so Zoom must be missing both from the bar and from within
  // Edit.
  zoom.items = {{.isSeparator = true}};
  frame.SetMenuBar({&edit, &zoom});
  const auto expectZoom = [](bool isShown) {
    return [=] { EXPECT_EQ(finder::FindMenuItem("Zoom") != nullptr, isShown); };
  };
  script.Do(expectZoom(false)).ChooseMenu({"Edit"}).Do(expectZoom(false)).Press(Key::kEscape);
  // The item is added without another call of SetMenuBar, so the bar and the submenu must notice
  // the changed data.
  script.Do([&] { zoom.items.push_back(Item("&In", 3)); }).Press(Key::kEscape);
  script.ChooseMenu({"Edit", "Zoom", "In"}).Do(expectZoom(true)).Run();
}

TEST_F(MenuTest, ItemsAreChosenByMouseKeyboardAndShortcut) {
  frame.AddShortcut({KeyFor('='), kControl}, 3);
  script.ChooseMenu({"Edit", "Turn"}).ChooseMenu({"Edit", "Zoom", "Brush"});
  script.ChooseMenuByKeyboard({"Edit", "Zoom", "In"}).Press(KeyFor('E'), {.alt = true}).Type("c");
  // Shift is ignored for the plus sign, which needs it on many keyboards. The equals sign reaches
  // the same command through the shortcut added to the frame.
  script.Press(KeyFor('+'), {.shift = true, .control = true}).Press(KeyFor('='), kControl);
  // With a letter Shift does count: this is not the shortcut of Turn, so seven attempts leave six
  // commands in the log.
  script.Press(KeyFor('T'), {.shift = true, .control = true}).Run();
  EXPECT_THAT(log, ElementsAre("command 2", "command 4", "command 3", "command 1", "command 3", "command 3"));
}

TEST_F(MenuTest, MenusAreRefreshedBeforeTheyOpenAndBeforeAShortcut) {
  frame.AddShortcut({Key::kF5}, 2);
  frame.onRefresh = [&] { edit.items[0].text = "&Copy photo"; };
  script.ChooseMenu({"Edit"}).ExpectText("Copy photo").Press(Key::kEscape).Run();

  // Disabling an item also stops a shortcut that the frame holds for its command, here F5 for 2,
  // and disabling Zoom stops the shortcuts inside it, here that of In.
  frame.onRefresh = [&] { edit.items[2].enabled = edit.items[3].enabled = false; };
  script.Press(KeyFor('T'), kControl).Press(Key::kF5).Press(KeyFor('+'), kControl).Run();
  EXPECT_THAT(log, IsEmpty());
  script.Press(KeyFor('C'), kControl).Run();
  EXPECT_THAT(log, ElementsAre("command 1"));
}

TEST_F(MenuTest, AScreenReaderHearsAnItemWithoutItsKey) {
  script.ChooseMenu({"Edit"})
      .Do([] {
        const auto* menu = QAccessible::queryAccessibleInterface(QApplication::activePopupWidget());
        // The name has neither the mnemonic's "&" nor the shortcut, which is offered separately as
        // the accelerator.
        EXPECT_EQ(menu->child(0)->text(QAccessible::Name), "Copy");
        EXPECT_EQ(menu->child(0)->text(QAccessible::Accelerator), "Ctrl+C");
      })
      .Press(Key::kEscape)
      .Run();
}

TEST_F(MenuTest, AVeryLongItemLosesItsMiddleButNotItsMnemonic) {
  edit.items[0].text = "&1 " + std::string(250, 'w') + " && Ann.jpg";
  // Both ends of the text survive around the ellipsis, the double "&" shows as one, and typing 1
  // still chooses the item.
  script.ChooseMenu({"Edit"}).ExpectText("w…w").ExpectText("w & Ann.jpg").Type("1").Run();
  EXPECT_THAT(log, ElementsAre("command 1"));
}

TEST_F(MenuTest, AFieldKeepsTheKeysItNeedsAndAnAlertAllOfThem) {
  ProbeWindow dialog(log, "dialog", kDialog, kAside);
  TextField field;
  field.SetWindow(&dialog);
  field.SetBounds({0, 0, 26, 100});
  field.TakeFocus();
  // The plain B is the shortcut of Brush and Ctrl+C that of Copy, but the field uses both. It has
  // no use for Ctrl+T, which goes on to the menu and gives command 2.
  script.Type("b").Press(KeyFor('C'), kControl).Press(KeyFor('T'), kControl).Run();
  EXPECT_EQ(field.Text(), "b");
  EXPECT_THAT(TakeLog(), ElementsAre("command 2"));

  const ProbeWindow alert(log, "alert", kAlert, kAside);
  script.Press(KeyFor('T'), kControl).Run();
  // The same Ctrl+T now ends at the alert as a key, and no command follows.
  EXPECT_THAT(log, ElementsAre("alert key "));
}

TEST_F(MenuTest, TheHighlightIsReportedUntilTheMenuCloses) {
  // The menu opens with Copy highlighted, so one step down passes over the separator to Turn.
  script.Press(KeyFor('E'), {.alt = true}).Press(Key::kDown).Run();
  EXPECT_EQ(frame.highlightedHelp, "Help for 2");
  script.Press(Key::kEscape).Run();
  EXPECT_FALSE(IsMenuOpen());
  EXPECT_EQ(frame.highlightedHelp, "");
}

TEST_F(MenuTest, AGreyedItemTellsItsHelpUnderTheMouse) {
  edit.items[2].enabled = false;
  // The place is looked up by a function because the item can be found only once the menu is open.
  const Spot turn([] {
    const QPoint place = finder::FindControl("Turn", finder::Among::kAll).value().reach();
    // LongPoint takes the vertical coordinate first.
    return LongPoint{place.y(), place.x()};
  });
  script.ChooseMenu({"Edit"}).MoveTo(turn).Run();
  EXPECT_EQ(frame.highlightedHelp, "Help for 2");
}

TEST_F(MenuTest, APopUpAnswersTheChoice) {
  ProbeWindow photo(log, "photo", kDocument, kLeft);
  std::optional<MenuChoice> choice;
  // PopUpMenu runs its own loop inside this handler, so the following steps of the script reach
  // the menu before the handler returns.
  photo.onDown = [&] { choice = PopUpMenu(edit, LongRect::At(photo.ToScreen({10, 10}), {})); };

  script.Click({photo, {5, 5}}, {}, MouseButton::kRight).ChooseMenu({"Zoom", "Brush"}).Run();
  ASSERT_TRUE(choice);
  // The answer names the submenu that holds Brush, not the menu that was opened, and the index
  // counts within that submenu.
  EXPECT_EQ(choice->menu, &zoom);
  EXPECT_EQ(choice->index, 1);
  EXPECT_THAT(log, Not(Contains("command 4")));

  // Escape overwrites the earlier choice with an empty one.
  script.Click({photo, {5, 5}}, {}, MouseButton::kRight).Press(Key::kEscape).Run();
  EXPECT_FALSE(choice);
}

TEST_F(MenuTest, TheFullScreenIsAllDocumentButKeepsTheMenusAndIsLeftWithoutATrace) {
  ProbeWindow photo(log, "photo", kDocument, kLeft);
  photo.Activate();
  script.Run();
  const FramePlacement placement = frame.Placement();
  const LongRect workArea = frame.WorkArea();
  const auto photoOnScreen = [&] { return LongRect::At(photo.ToScreen({}), photo.Size()); };
  const auto switchTo = [&](FrameLayout layout, const LongRect& expected) {
    frame.SetFrameLayout(layout);
    // The photo may reach its new bounds only after the call returns, so the script waits for them
    // before the placement is compared.
    script.WaitUntil([&] { return photoOnScreen() == expected; }).Run();
    EXPECT_EQ(frame.Placement(), placement);
  };
  const LongRect screen = MainScreen().bounds;

  switchTo(FrameLayout::kFullScreenWithMenus, screen.PlusSides({look::kMenuBarHeight, 0, 0, 0}));
  switchTo(FrameLayout::kFullScreen, screen);
  // The bottom right corner is exclusive; one pixel inside it must already show the photo's
  // window.
  EXPECT_EQ(ScreenColorAt(screen.BottomRight() - LongPoint{1, 1}), ProbeWindow::kColor);
  // The bar takes no room in this layout, yet Alt+E still opens its menu.
  script.Press(KeyFor('E'), {.alt = true}).Type("c").Run();
  EXPECT_THAT(log, Contains("command 1"));

  switchTo(FrameLayout::kWindow, kLeft + workArea.TopLeft());
  EXPECT_EQ(frame.WorkArea(), workArea);
}

}  // namespace
}  // namespace platform
