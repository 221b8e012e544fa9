/*
 * Poses a small dialog under scripted keys and clicks, and checks how it ends, what it sends and
 * what it remembers. The input is queued in a Script and played while the dialog is open;
 * afterwards the tests compare the answer, the text of the field or a log of events. The fixture
 * notes events as a number and a button, such as "3 cncl", in the order in which they arrive.
 */
#include "framework/dialogs/dialog.h"

#include <gmock/gmock.h>

#include "codes/tools/navigation.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/controls/number_field.h"
#include "framework/dialogs/settings_record.h"
#include "framework/menus/menu_commands.h"
#include "framework/testing/dialog_fixture.h"
#include "framework/testing/probe_document.h"
#include "testing/expect_failure.h"

namespace {

using platform::Key;
using platform::Script;
using testing::Contains;
using testing::ElementsAre;

constexpr platform::Modifiers kAlt{.alt = true};

class Dialog : public DialogFixture {
protected:
  // The hot text stands directly before its field, since a press on it selects the next sibling.
  // The help number is the one that the test of F1 expects.
  Dialog() {
    Build(R"(row { THotText 'hot ' "Amount:"; TFixedPoint 'numb' help=2710 }
             buttons {
               TButton 'load' "Load"; TButton 'save' "Save"; TButton 'optn' "&Options" dismisses
               TButton 'ok  ' "Apply"; TButton 'cncl' "Cancel"
             })");
  }
};

TEST_F(Dialog, AnswersWithTheButtonThatEndedIt) {
  EXPECT_EQ(Pose(Script().Press(Key::kSpace)), kOkItem) << "the default button has the focus at first";
  EXPECT_EQ(Pose(Script().Press(Key::kEscape)), kCancelItem);
  EXPECT_EQ(Pose(Script().Close()), kCancelItem);
  // Load does not dismiss, so the dialog is still open for Alt+O, the letter of Options.
  EXPECT_EQ(Pose(Script().Click("Load").Press(platform::KeyFor('o'), kAlt)), "optn"_code);
}

TEST_F(Dialog, GetsAllThatWasTypedWhileItOpened) {
  FourCharCode answer = kBlankCode;
  Script script;
  script.PressDuringWork(Key::kTab).PressDuringWork(platform::KeyFor('1')).PressDuringWork(Key::kReturn);
  script.Run([&] {
    // These polls run before the dialog is posed, as in a slow start. The keys must still reach it
    // in order: Tab to the field, 1 into it, Return to end.
    for (int poll = 0; poll < 3; ++poll) platform::PollInput();
    answer = dialog->PoseModally();
  });
  EXPECT_EQ(answer, kOkItem);
  EXPECT_EQ(Item<TFixedPoint>("numb"_code).GetText(), "1");
}

TEST_F(Dialog, APressOnAHotTextSelectsTheFieldAfterIt) {
  auto& field = Item<TFixedPoint>("numb"_code);
  // The typed 1 has to replace this 0. If the field got the focus without a selection, the text
  // would keep both digits.
  field.SetValue(0);
  Pose(Script().Click(In("hot "_code)).Type("1").Press(Key::kReturn));
  EXPECT_EQ(field.GetText(), "1");
}

TEST_F(Dialog, CancelResetsWhileAltIsHeld) {
  dialog->SetAlternateMode(true);
  const Connection reset = dialog->resetPressed.Connect([&] { dialog->events.push_back("reset"); });
  Script script;
  script.KeyDown(Key::kAlt).ExpectText("Reset").Click(In(kCancelItem), kAlt);
  script.KeyUp(Key::kAlt).ExpectText("Cancel").Press(Key::kEscape);
  EXPECT_EQ(Pose(script), kCancelItem);
  // The click with Alt is noted before the signal fires, and leaves the dialog open. Escape comes
  // after Alt is up, and ends it.
  EXPECT_THAT(dialog->events, ElementsAre("3 cncl", "reset", "3 cncl"));
}

TEST_F(Dialog, LoadsAndSavesOnlyValidSettings) {
  dialog->SetLoadSaveMode(true);
  Script script;
  script.KeyDown(Key::kAlt).ExpectText("Load default").Click(In("load"_code), kAlt).KeyUp(Key::kAlt);
  // The Save before this finds a valid entry and goes through. The one after it stops at the
  // alert, so "save file" is noted once.
  script.Click("Save").Do([&] { Item<TFixedPoint>("numb"_code).SetText("x"); });
  script.Click("Save").ExpectText("needs a whole number").Click("OK").Press(Key::kEscape);
  Pose(script);
  EXPECT_THAT(dialog->events, Contains("load defaults"));
  EXPECT_THAT(dialog->events, Contains("save file").Times(1));
}

TEST_F(Dialog, OpensWhereItWasLeftUntilTheProgramEnds) {
  constexpr LongPoint kPlace{123, 45};
  TSettingsRecord settings("tstL"_code);
  // Each call makes a new window, so a place that it shares with an earlier one can come from
  // `settings` alone.
  const auto placeOfNewDialog = [&] {
    auto next = CreateWindowFromResource(kViewUnderTest);
    LongPoint place;
    Script script;
    script.Do([&] { place = next->PlatformWindow().Bounds().TopLeft(); }).Press(Key::kReturn);
    script.Run([&] { RunDialogWithSettings(settings, *next); });
    return place;
  };
  const LongPoint centered = placeOfNewDialog();

  Script().Do([&] { dialog->SetLocation(kPlace); }).Press(Key::kEscape).Run([&] {
    // Escape makes the run fail silently, but the place where the dialog was left is kept all the
    // same.
    EXPECT_EQ(FailureCodeOf([&] { RunDialogWithSettings(settings, *dialog); }), kErrSilent);
  });
  EXPECT_EQ(placeOfNewDialog(), kPlace);

  std::vector<uint8_t> stored;
  TByteWriter writer(stored);
  settings.Write(writer);
  // Two numbers of two bytes each, high byte first: 123 and 45.
  EXPECT_THAT(stored, ElementsAre(0, 123, 0, 45));
  TByteReader reader(stored);
  settings.Read(&reader);
  // Reading the record back does not bring the place back, though the bytes hold it: the dialog
  // opens where it did at first.
  EXPECT_EQ(placeOfNewDialog(), centered);
}

TEST_F(Dialog, ThatWorksOnAnImageKeepsItsMouseAndViewCommands) {
  ViewLog log;
  TProbeDocument other("other", log, {40, 10});
  TProbeDocument photo("photo", log, {180, 10});
  photo.view.viewCommand = kCmdZoomIn;
  const auto work = [&] {
    Script script;
    script.Click(other.At({1, 1})).Click(photo.At({2, 2})).Press(platform::KeyFor('+'), {.control = true});
    script.Do([] { EXPECT_FALSE(IsCommandEnabled(kCmdClose)); });
    Pose(script.Close());
    // Without the entries for keys, the log holds presses, releases and commands to compare. The
    // exchange then empties it for the second run.
    std::erase_if(log, [](const std::string& entry) { return entry.find(" key ") != entry.npos; });
    return std::exchange(log, {});
  };

  EXPECT_THAT(work(), ElementsAre());
  dialog->SetWorksOnImage(true);
  EXPECT_THAT(work(), ElementsAre("other press 1,1", "other release 1,1", "photo press 2,2",
                                  "photo release 2,2", "photo command 1004"));
}

TEST_F(Dialog, F1AsksForTheHelpOfTheItemThatHasTheFocus) {
  std::vector<int32_t> topics;
  const Connection help =
      application.Hooks().helpRequested.Connect([&](int32_t topic) { topics.push_back(topic); });
  Pose(Script().Click(In("numb"_code)).Press(Key::kF1).Press(Key::kF1, {.shift = true}).Close());
  // F1 with Shift asks for nothing, so the topic is there once.
  EXPECT_THAT(topics, ElementsAre(2710));
}

}  // namespace
