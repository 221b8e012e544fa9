/*
 * Runs number fields, alone and joined to sliders, in dialogs that a script of keys and clicks
 * operates. The fixtures build the dialog from a text description, and Pose plays the script and
 * returns the item that ended it. Checks come from the dialog's event log, where an entry is an
 * event number and the code of the sender, and from the text and value left behind. Checks inside
 * Do run in the middle of the script.
 */
#include "framework/controls/number_field.h"

#include <gmock/gmock.h>

#include "framework/controls/buttons.h"
#include "framework/controls/edit_slider.h"
#include "framework/controls/slider.h"
#include "framework/testing/dialog_fixture.h"
#include "platform/look.h"

namespace {

using platform::Key;
using platform::Script;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

class NumberField : public DialogFixture {
protected:
  NumberField() {
    Build(R"(TFixedPoint 'numb'
             TCheckBox 'box ' "Box"
             buttons { TButton 'ok  ' "Apply"; TButton 'cncl' "Cancel" })");
    field = &Item<TFixedPoint>("numb"_code);
    // Has to precede SetValue: the range starts as 0 to 1, which would turn 50 into 1.
    field->SetRange(1, 100);
    field->SetRequired(true);
    field->SetValue(50);
    // The first key typed in a test then replaces the 50.
    field->SelectAll();
  }

  TFixedPoint* field;
};

TEST_F(NumberField, TellsNewValuesFromOtherEdits) {
  EXPECT_THAT(dialog->events, ElementsAre("1007 numb"));
  // The field takes the space for itself, so the text goes "7", "7x", "7", "72". Only the first
  // and the last bring a new value, hence two 1001 with two 999 between them.
  Pose(Script().Type("7 x").Press(Key::kBackspace).Type("2").Press(Key::kReturn));
  EXPECT_THAT(dialog->events, ElementsAre("1001 numb", "999 numb", "999 numb", "1001 numb"));
  EXPECT_EQ(field->GetValue(), 72);
}

TEST_F(NumberField, StepsWithTheArrowsUpToItsEnds) {
  // The steps lead to 87, 97 and 100, where the second big step is cut short. The last Up changes
  // nothing and so sends no fourth 1001.
  field->SetValue(88);
  Pose(Script()
           .Press(Key::kDown)
           .Press(Key::kUp, {.shift = true})
           .Press(Key::kUp, {.shift = true})
           .Press(Key::kUp)
           .Press(Key::kReturn));
  EXPECT_EQ(field->GetText(), "100");
  EXPECT_THAT(dialog->events, Contains("1001 numb").Times(3));
}

TEST_F(NumberField, FillsInTheNearestNumberAndSaysWhy) {
  Script script;
  // The first Return is refused with the alert, and the second one closes only the alert.
  script.Type("250").Press(Key::kReturn).ExpectText("whole numbers from 1 to 100").Press(Key::kReturn);
  script.Do([&] { EXPECT_EQ(field->GetText(), "100"); }).Type("9").Press(Key::kReturn);
  EXPECT_EQ(Pose(script), kOkItem);
  EXPECT_EQ(field->GetValue(), 9) << "the text was selected for typing over";
}

TEST_F(NumberField, KeepsTheUserUntilItHoldsANumberOrTheyCancel) {
  // The range of 1 to 100 now reads as 0.1 to 10.0.
  field->SetDecimals(1);
  Script script;
  script.Type("abc").Press(Key::kTab).ExpectText("a number from 0.1 to 10.0").Click("OK");
  // The alert left "abc" selected, so one Backspace empties the field. It is required, so the
  // click on the box is refused and the box stays unchecked.
  script.Press(Key::kBackspace).Click("Box").ExpectText("needs a number").Click("OK");
  script.Click("Apply").ExpectText("needs a number").Click("OK").Click("Cancel");
  EXPECT_EQ(Pose(script), kCancelItem);
  EXPECT_FALSE(Item<TCheckBox>("box "_code).IsChecked());
}

TEST_F(NumberField, MayBeBlankUnlessItIsRequiredAndInReach) {
  field->ClearText();
  // The field is blank and required here, yet it passes because a dimmed field is out of the
  // user's reach.
  field->SetDimmed(true);
  EXPECT_TRUE(dialog->Validate());
  field->SetDimmed(false);
  field->SetRequired(false);
  EXPECT_TRUE(dialog->Validate());
  EXPECT_TRUE(field->IsBlank());
  EXPECT_EQ(field->GetValue(), 0);
}

TEST_F(NumberField, CommitsTheNearestOrTheLastGoodNumber) {
  // The order matters, as each case starts from the number the one before it left: "abc" returns
  // to the 50 of the fixture, "-4" goes to the near end 1, and the blank returns to that 1. "07"
  // is valid, so its text is not rewritten.
  const std::pair<const char*, const char*> cases[] = {{"abc", "50"}, {"-4", "1"}, {"", "1"}, {"07", "07"}};
  for (const auto& [entry, committed] : cases) {
    field->SetText(entry);
    field->CommitValue();
    EXPECT_EQ(field->GetText(), committed) << entry;
  }
}

class EditSlider : public DialogFixture {
protected:
  // The tracks are 200 pixels long.
  EditSlider() {
    // The second pair has no codes, so 'sldr' and 'numb' can only mean the first.
    Build(R"(TEditSlider 'edit' row { TSlider 'sldr' width=217; TFixedPoint 'numb' }
             TEditSlider2 'bent' row { TSlider width=217; TFixedPoint }
             buttons { TButton 'ok  ' "OK" })");
  }

  platform::Spot OnTrack(int position) {
    // Half a thumb further in, so that position 0 is where the middle of the thumb stands at the
    // start of the track.
    return In("sldr"_code, {10, platform::look::kSliderThumbSize / 2 + position});
  }
};

TEST_F(EditSlider, KeepsBothInStepAndSpeaksOnceForEachChange) {
  TEditSlider& slider = MakeEditSlider(*dialog, "edit"_code, {{0, 1990}, {.decimals = 1}}, 5);
  auto& field = Item<TFixedPoint>("numb"_code);
  EXPECT_EQ(field.GetText(), "0.5");

  Script script;
  // Position 120 stands for 1200, ten for each pixel, which shows as "120" with one decimal and
  // its zero dropped.
  script.Click(OnTrack(120)).Do([&] { EXPECT_EQ(field.GetText(), "120"); });
  script.Type("8").Do([&] { EXPECT_EQ(slider.GetValue(), 80); });
  script.Press(Key::kTab, {.shift = true}).Press(Key::kRight).Press(Key::kRight).Press(Key::kReturn);
  Pose(script);

  EXPECT_EQ(field.GetText(), "8.2");
  // The click, the 8 and the two presses of Right make four changes; the last two go from 80 to
  // 82.
  EXPECT_THAT(dialog->events, Contains("2000 edit").Times(4));
  EXPECT_THAT(dialog->events, Contains("2005 edit").Times(3));
}

TEST_F(EditSlider, TakesItsFieldsSettingsWhenNobodyAttachesIt) {
  auto& field = Item<TFixedPoint>("numb"_code);
  field.SetRange(1000, 1199);
  field.SetValue(1150);
  Script script;
  script.Do([&] { EXPECT_EQ(Item<TEditSlider>("edit"_code).GetValue(), 1150); });
  // 200 values on 200 pixels: position 20 is 1000 + 20.
  Pose(script.Click(OnTrack(20)).Press(Key::kReturn));
  EXPECT_EQ(field.GetValue(), 1020);
  EXPECT_THAT(dialog->events, Not(Contains("2000 edit")));
}

TEST_F(EditSlider, ShowsNoNumberWhileDisabled) {
  TEditSlider& slider = MakeEditSlider(*dialog, "edit"_code, {{1, 100}}, 40);
  slider.SetEnabled(false);
  // Only the text goes; the slider still has the 40 and shows it again below.
  EXPECT_EQ(Item<TFixedPoint>("numb"_code).GetText(), "");
  EXPECT_TRUE(dialog->Validate());
  slider.SetEnabled(true);
  EXPECT_EQ(Item<TFixedPoint>("numb"_code).GetText(), "40");
}

TEST_F(EditSlider, OfTheSecondKindFavoursSmallValues) {
  // On an even scale, position 99 of 1 to 500 would be about 249 instead of 100. The range from
  // -199 to 199 does stay even: -199 + 2 * 50 is -99.
  const struct {
    EditSliderSettings settings;
    int32_t position;
    int32_t value;
  } cases[] = {{{{1, 500}}, 99, 100},   {{{0, 255}}, 175, 200},
               {{{1, 999}}, 114, 300},  {{{1, 2500}, {.decimals = 1}}, 164, 1000},
               {{{1, 5000}}, 127, 128}, {{{-199, 199}}, 50, -99}};
  for (const auto& [settings, position, value] : cases) {
    TEditSlider& slider = MakeEditSlider(*dialog, "bent"_code, settings, 1);
    slider.SetSliderPosition(position);
    EXPECT_EQ(slider.GetValue(), value);
  }
}

using SliderField = DialogFixture;

TEST_F(SliderField, MovesTheSliderThatItIsLinkedTo) {
  Build("TSliderFixedPoint 'numb'; TSlider 'sldr' width=100; buttons { TButton 'ok  ' \"OK\" }");
  auto& field = Item<TSliderFixedPoint>("numb"_code);
  // With the range of 0 to 1 that a field starts with, 42 would not be valid and the slider would
  // not move.
  field.SetRange(0, 100);
  field.LinkSlider(Item<TSlider>("sldr"_code));
  field.SelectAll();
  Pose(Script().Type("42").Press(Key::kUp).Close());
  EXPECT_EQ(Item<TSlider>("sldr"_code).GetValue(), 43);
}

}  // namespace
