/*
 * Tests the command tables, the shared objects and the remembered preferences. Most tests install
 * commands in the fixture's Features, send their numbers through the application and read in the
 * log what has run. The last two make Features of their own, because they are about where one run
 * ends and the next begins.
 */
#include "framework/features/features.h"

#include <gmock/gmock.h>

#include <stdexcept>

#include "codes/framework/documents.h"
#include "foundation/preferences/preferences.h"
#include "framework/menus/menu_commands.h"
#include "framework/testing/application_fixture.h"
#include "framework/views/scroller.h"
#include "framework/views/view_registry.h"
#include "testing/temporary_folder.h"

namespace {

using testing::ElementsAre;

// The tests also use the two numbers after it.
constexpr CommandNumber kWithoutItem = 31000;

class FeaturesTest : public ApplicationFixture {
protected:
  auto Note(std::string word) {
    return [this, word] { log.push_back(word); };
  }
  bool Send(CommandNumber number) {
    InvalidateMenuState();
    return application.DispatchMenuCommand(number);
  }

  CommandTable<>& commands = GetFeatures().Commands();
  std::vector<std::string> log;
  bool isOn = false;
  const CommandTable<>::Condition whenOn = [this] { return isOn; };
};

TEST_F(FeaturesTest, ACommandNeedsNoItemAndIsRefusedOnEveryRoadWhileItIsGreyed) {
  commands.Add(kWithoutItem, whenOn, Note("ran"));
  EXPECT_FALSE(Send(kWithoutItem));
  // The log, still empty afterwards, shows that this road refuses the command too.
  application.HandleCommand(kWithoutItem);
  EXPECT_THAT(log, ElementsAre());

  isOn = true;  // and nobody has told the menus
  EXPECT_TRUE(application.DispatchMenuCommand(kWithoutItem));
  EXPECT_THAT(log, ElementsAre("ran"));
}

TEST_F(FeaturesTest, ItemsAndListenersMirrorTheState) {
  commands.Add(
      kCmdAbout, [&] { return CommandState(isOn).Checked(isOn).Text(isOn ? "On" : "Off"); }, Note(""));
  // The same item is looked at in both rounds, so the set-up has to change it in place.
  const platform::MenuItem& item = *application.Menus().ItemsOf(kCmdAbout).front();
  bool button = false;
  GetFeatures().Listen(application.Hooks().menusSetUp, [&] { button = IsCommandEnabled(kCmdAbout); });
  // On comes first, so that the second round shows the check mark and the text being taken back.
  for (const bool on : {true, false}) {
    isOn = on;
    InvalidateMenuState();
    Settle();
    EXPECT_THAT((std::vector{item.enabled, item.checked, button}), testing::Each(on));
    EXPECT_EQ(item.text, on ? "On" : "Off");
  }
}

TEST_F(FeaturesTest, AGreyedCommandKeepsTheFirstReasonAndALaterStepMayGiveAnother) {
  bool isCard = false;
  commands.Add(
      kWithoutItem,
      [&] { return CommandState(true).Unless(!isOn, kAlertRevert).Unless(true, kAlertSaveChanges); },
      Note(""));
  // Steps run after the table has applied its states, so this reason replaces the one from Unless.
  commands.AfterSetUp([&] {
    if (isCard) GreyCommand(kWithoutItem, kAlertChangedOnDisk);
  });
  const auto reason = [] {
    InvalidateMenuState();
    Settle();
    return WhyCommandIsGreyed(kWithoutItem);
  };
  EXPECT_EQ(reason(), kAlertRevert);
  isOn = true;
  EXPECT_EQ(reason(), kAlertSaveChanges);
  isCard = true;
  EXPECT_EQ(reason(), kAlertChangedOnDisk);
}

TEST_F(FeaturesTest, AnAliasIsItsCommandForAllWhoAreSentIt) {
  commands.Add(kWithoutItem, whenOn,
               [&] { log.push_back(std::to_string(application.CurrentCommandNumber())); });
  // 31001 is sent, but the action must see 31000 as the current number.
  commands.Alias(kWithoutItem + 1, kWithoutItem);
  EXPECT_FALSE(Send(kWithoutItem + 1));
  isOn = true;
  EXPECT_TRUE(Send(kWithoutItem + 1));
  EXPECT_THAT(log, ElementsAre(std::to_string(kWithoutItem)));
  EXPECT_THROW(commands.Add(kWithoutItem + 1, kAlways, Note("")), std::logic_error);
}

TEST_F(FeaturesTest, AnOverrideWinsWhileItAppliesWheneverItWasInstalled) {
  // The guest comes before there is an owner. Override adds at the end of the list and Add at the
  // front, so Offer, which searches from the end, still asks the guest first.
  commands.Override(kWithoutItem + 1, whenOn, Note("guest"));
  commands.AddRange(
      kWithoutItem, 3, [](int index) { return index != 2; },
      [&](int index) { log.push_back(std::to_string(index)); });
  for (const bool on : {false, true}) {
    isOn = on;
    for (int index = 0; index < 3; ++index) Send(kWithoutItem + index);
  }
  // The first round gives 0 and 1, the second 0 and the guest in place of 1. Index 2 is refused by
  // its owner both times.
  EXPECT_THAT(log, ElementsAre("0", "1", "0", "guest"));
}

TEST_F(FeaturesTest, OnlyCommandsThatSaySoReachUnderADialogAndTheProgramAsksForNone) {
  commands.Add(kWithoutItem, kAlways, Note("plain"));
  commands.Add(kWithoutItem + 1, kAlways, Note("reaching"), CommandReach::kUnderDialogs);
  for (const int index : {0, 1}) {
    for (const ModalKind kind : {ModalKind::kDialog, ModalKind::kBusy, ModalKind::kAlert}) {
      const ModalState::Scope modal(kind);
      // Even the command that reaches under dialogs is refused here; only the Offer below, which
      // asks for that reach, runs it.
      EXPECT_FALSE(Send(kWithoutItem + index));
    }
    EXPECT_EQ(commands.Offer(kWithoutItem + index, CommandReach::kUnderDialogs), index == 1);
  }
  EXPECT_THAT(log, ElementsAre("reaching"));
}

TEST_F(FeaturesTest, WhatComesTwiceStopsTheStart) {
  commands.Add(kWithoutItem, kAlways, Note(""));
  // A table with another context shares the claims, so the number is taken there as well.
  EXPECT_THROW(GetFeatures().Shared<CommandTable<int>>().Add(kWithoutItem, kAlways, [](int) {}),
               std::logic_error);
  GetFeatures().Section<TPreferenceSection>("same"_code, 1);
  EXPECT_THROW(GetFeatures().Section<TPreferenceSection>("same"_code, 2), std::logic_error);
  EXPECT_THROW(RegisterClass<TScroller>("TView"), std::logic_error);
}

TEST(SharedObjects, LastForOneRun) {
  struct Count {
    int value = 0;
  };
  Features outer;
  outer.Shared<Count>().value = 1;
  {
    // Nobody uses it by name: being constructed makes it the latest, and its end brings back the
    // outer one with its value of 1.
    const Features inner;
    EXPECT_EQ(GetFeatures().Shared<Count>().value, 0);
  }
  EXPECT_EQ(GetFeatures().Shared<Count>().value, 1);
  outer.End();
  // The same Features goes on after End and makes a new Count.
  EXPECT_EQ(GetFeatures().Shared<Count>().value, 0);
}

struct RememberedValues {
  int width = 4;
  bool isRound = false;
  std::string name;

  void Exchange(FieldExchange& fields) {
    fields.Short(width, 1, 64);
    fields.Boolean(isRound);
    fields.CountedString(name);
  }
};

TEST(RememberedValues, ComeBackInTheNextRunPinnedToTheirRanges) {
  const TemporaryFolder folder;
  // One call is one run: it loads the file, notes what was found and saves `next` for the run
  // after it.
  const auto run = [&](RememberedValues next) {
    Features features;
    auto& values = features.Remember<RememberedValues>("test"_code, 1);
    features.LoadPreferences(folder / "preferences");
    const RememberedValues found = std::exchange(values, next);
    SavePreferencesFile();
    return found;
  };
  // There is no file yet, so the defaults come back.
  EXPECT_THAT(run({200, true, "Border"}), testing::FieldsAre(4, false, ""));
  // The 200 saved before is beyond the limit of 64 and comes back as 64.
  EXPECT_THAT(run({}), testing::FieldsAre(64, true, "Border"));
}

}  // namespace
