#include "framework/dialogs/dialog.h"

#include <gmock/gmock.h>

#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/controls/number_field.h"
#include "framework/dialogs/settings_record.h"
#include "framework/testing/dialog_fixture.h"
#include "testing/expect_failure.h"

namespace {

using platform::Key;
using platform::Script;
using testing::Contains;
using testing::ElementsAre;

constexpr platform::Modifiers kAlt{.alt = true};

class Dialog : public DialogFixture {
protected:
  Dialog() {
    Build(R"(row { THotText 'hot ' "Amount:"; TFixedPoint 'numb' }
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
  EXPECT_EQ(Pose(Script().Click("Load").Press(platform::KeyFor('o'), kAlt)), "optn"_code);
}

TEST_F(Dialog, APressOnAHotTextSelectsTheFieldAfterIt) {
  auto& field = Item<TFixedPoint>("numb"_code);
  field.SetValue(0);
  Pose(Script().Click(In("hot "_code)).Type("1").Press(Key::kReturn));
  EXPECT_EQ(field.GetText(), "1");
}

TEST_F(Dialog, CancelResetsWhileAltIsHeld) {
  dialog->SetAlternateMode(true);
  Script script;
  script.KeyDown(Key::kAlt).ExpectText("Reset").Click(In(kCancelItem), kAlt);
  script.KeyUp(Key::kAlt).ExpectText("Cancel").Press(Key::kEscape);
  EXPECT_EQ(Pose(script), kCancelItem);
  EXPECT_THAT(dialog->events, ElementsAre("3 cncl", "reset", "3 cncl", "cancel"));
}

TEST_F(Dialog, LoadsAndSavesOnlyValidSettings) {
  dialog->SetLoadSaveMode(true);
  Script script;
  script.KeyDown(Key::kAlt).ExpectText("Load default").Click(In("load"_code), kAlt).KeyUp(Key::kAlt);
  script.Click("Save").Do([&] { Item<TFixedPoint>("numb"_code).SetText("x"); });
  script.Click("Save").ExpectText("needs a whole number").Click("OK").Press(Key::kEscape);
  Pose(script);
  EXPECT_THAT(dialog->events, Contains("load defaults"));
  EXPECT_THAT(dialog->events, Contains("save file").Times(1));
}

TEST_F(Dialog, OpensWhereItWasLeftUntilTheProgramEnds) {
  constexpr LongPoint kPlace{123, 45};
  TSettingsRecord settings("tstL"_code);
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
    EXPECT_EQ(FailureCodeOf([&] { RunDialogWithSettings(settings, *dialog); }), kErrSilent);
  });
  EXPECT_EQ(placeOfNewDialog(), kPlace);

  std::vector<uint8_t> stored;
  TByteWriter writer(stored);
  settings.Write(writer);
  EXPECT_THAT(stored, ElementsAre(0, 123, 0, 45));
  TByteReader reader(stored);
  settings.Read(&reader);
  EXPECT_EQ(placeOfNewDialog(), centered);
}

}  // namespace
