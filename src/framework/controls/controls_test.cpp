/*
 * Checks the controls by building small dialogs from resource text, playing scripted clicks and
 * keys on them, and comparing the events gathered and the state left behind. An event reads as its
 * number and the sender's four-character identifier, trailing space included. Build comes first,
 * since Item looks up what it made; Pose then runs the script, and checks inside Do see the state
 * midway.
 */
#include <gmock/gmock.h>

#include "framework/controls/buttons.h"
#include "framework/controls/cluster.h"
#include "framework/controls/color_controls.h"
#include "framework/controls/edit_text.h"
#include "framework/controls/list_view.h"
#include "framework/controls/popup.h"
#include "framework/controls/slider.h"
#include "framework/controls/static_text.h"
#include "framework/testing/dialog_fixture.h"
#include "platform/look.h"
#include "testing/expect_failure.h"

namespace {

using platform::Key;
using platform::Script;
using testing::ElementsAre;

// A doubled ampersand stands for one, so the third item reads "Cats & dogs"; the separator counts
// as item 2.
constexpr char kUnitsMenu[] =
    R"(menu 30000 "Units:" popup { item "Inches"; separator; item "Cats && dogs" })";

class Controls : public DialogFixture {
protected:
  void BuildWithOk(const std::string& items) { Build(items + "\nTButton 'ok  ' \"OK\"", kUnitsMenu); }
};

TEST_F(Controls, EachClusterKeepsOneOfItsOwnRadiosOn) {
  BuildWithOk(R"(TRadioCluster 'outr' "Outer" {
                   TRadio 'one ' "One"
                   TCluster 'innr' { TRadio 'in1 ' "A" checked; TRadio 'in2 ' "B" }
                   TRadio 'two ' "Two" checked
                 })");
  auto& outer = Item<TRadioCluster>("outr"_code);
  EXPECT_EQ(outer.GetChosenID(), "two "_code);

  // Clicking One turns off Two but leaves A in the inner cluster alone; clicking B then turns off
  // A and leaves One on.
  Pose(Script().Click("One").Click("B").Press(Key::kReturn));
  EXPECT_THAT(dialog->events, ElementsAre("12 one ", "12 in2 "));
  EXPECT_EQ(outer.GetSelectedRadio(), 1);
  EXPECT_EQ(Item<TCluster>("innr"_code).GetChosenID(), "in2 "_code);
  EXPECT_FALSE(Item<TRadio>("in1 "_code).IsOn());

  // No radio has this identifier, so none stays on and the selection reads 0.
  outer.SetChosenID("none"_code);
  EXPECT_EQ(outer.GetSelectedRadio(), 0);
}

TEST_F(Controls, PopupsOfOneMenuKeepTheirOwnChoiceAndGetTheirOwnMnemonics) {
  BuildWithOk(R"(TCheckBox "&Unused"
                 TPopup 'frst' menu=30000 labeled
                 TPopup 'scnd' menu=30000 labeled)");
  auto& first = Item<TPopup>("frst"_code);
  auto& second = Item<TPopup>("scnd"_code);
  first.EnableItem(3, false);

  Script script;
  // The check box claims U, so the two labels "Units:" get N and I. Down in the first popup finds
  // only a separator and a disabled item and stays at 1; in the second it skips the separator and
  // lands on 3.
  for (const char mnemonic : {'n', 'i'})
    script.Press(platform::KeyFor(mnemonic), {.alt = true}).Press(Key::kDown);
  Pose(script.Press(Key::kReturn));

  EXPECT_THAT(dialog->events, ElementsAre("11 scnd"));
  EXPECT_EQ(first.GetCurrentItem(), 1);
  EXPECT_EQ(second.GetItemText(second.GetCurrentItem()), "Cats & dogs");
}

TEST_F(Controls, APopupClusterFoldsAway) {
  BuildWithOk(R"(TPopupCluster 'fold' {
                   row { TCheckBox 'box ' "Frame"; TPopup 'popp' menu=30000 }
                   TStaticText 'rest' "More"
                 })");
  auto& cluster = Item<TPopupCluster>("fold"_code);
  const LongPoint size = cluster.Size();

  Pose(Script().Click("Frame").Press(Key::kReturn));
  EXPECT_THAT(dialog->events, ElementsAre("4 fold"));
  EXPECT_EQ(cluster.Size().v, Item<TView>("box "_code).GetFrame().bottom);
  EXPECT_FALSE(Item<TView>("rest"_code).IsShownInWindow());

  cluster.SetExpanded(true);
  EXPECT_EQ(cluster.Size(), size);
  EXPECT_TRUE(Item<TView>("popp"_code).IsShownInWindow());
}

TEST_F(Controls, OneThatDrawsItselfIsHitOnlyByAReleaseInside) {
  BuildWithOk(R"(TPictureButton 'pict' width=40 height=40
                 TControl 'dimd' width=40 height=40 dimmed)");
  Script script;
  // The drag is let go outside the button and the click falls on a dimmed control, so neither
  // counts. The next press leaves the button but returns before the release, and gives the one
  // event.
  script.Drag(In("pict"_code), In("dimd"_code)).Click(In("dimd"_code));
  script.MouseDown(In("pict"_code)).MoveTo(In("dimd"_code)).MoveTo(In("pict"_code)).MouseUp();
  Pose(script.Press(Key::kReturn));
  EXPECT_THAT(dialog->events, ElementsAre("3 pict"));
}

TEST_F(Controls, ALabelShowsTheProgramsTextAsItIs) {
  BuildWithOk(R"(TStaticText 'text' "&Black && white")");
  auto& label = Item<TStaticText>("text"_code);
  EXPECT_EQ(label.GetText(), "Black & white");
  label.SetText("Tom & Ann <b>.jpg");
  EXPECT_EQ(label.GetText(), "Tom & Ann <b>.jpg");
}

TEST_F(Controls, AListCountsFromOne) {
  using Selecting = TTextListView::Selecting;
  BuildWithOk("TTextListView 'list' multiple");
  auto& list = Item<TTextListView>("list"_code);
  list.AppendItems(5);
  list.SelectItem(2);
  list.SelectItem(4, Selecting::kAlsoThis);
  list.SelectItem(5, Selecting::kAlsoThis);
  list.SelectItem(5, Selecting::kNotThis);
  // Items 2 and 4 are selected here; with item 1 gone they become 1 and 3.
  list.DeleteItems(1, 1);
  EXPECT_EQ(list.FirstSelectedItem(), 1);
  EXPECT_EQ(list.LastSelectedItem(), 3);

  list.SelectItem(0);
  EXPECT_FALSE(list.HasSelection());
  // Four items remain, so 5 is the last place to insert at, and deleting two from item 4 would run
  // past the end.
  EXPECT_EQ(FailureCodeOf([&] { list.InsertItems(6, 1); }), kErrProgramError);
  EXPECT_EQ(FailureCodeOf([&] { list.DeleteItems(4, 2); }), kErrProgramError);
}

TEST_F(Controls, RampsRunEvenlyFromEndToEnd) {
  BuildWithOk(R"(TBandRamp 'wide' width=256 height=10 align=start
                 TBandRamp2 'down' width=3 height=10 align=start
                 TBandRamp 'thin' width=1 height=10 align=start)");
  EXPECT_EQ(Item<TBandRamp>("down"_code).LevelAt(1), 128);
  EXPECT_EQ(Item<TBandRamp>("down"_code).LevelAt(2), 0);
  EXPECT_EQ(Item<TBandRamp>("thin"_code).LevelAt(0), 0);

  Item<TBandRamp>("wide"_code).SetColoring([](uint8_t level) { return ToRGB16Color(0x200000 + level); });
  // Points give the vertical part first. In a ramp 256 wide the level equals the column, so column
  // 0x77 shows level 0x77 in the low byte.
  const platform::Spot spot = In("wide"_code, {9, 0x77});
  Script script;
  script.Click(spot).Do([&] { EXPECT_EQ(platform::ScreenColorAt(spot.OnScreen()), 0x200077u); });
  Pose(script.Press(Key::kReturn));
  EXPECT_THAT(dialog->events, ElementsAre("1005 wide"));
}

TEST_F(Controls, AColorPatchTellsOfWhatWasPicked) {
  constexpr RGB16Color kRed{0xFFFF, 0, 0};
  BuildWithOk("TColorPatch 'ptch' width=40 height=20");
  auto& patch = Item<TColorPatch>("ptch"_code);
  std::vector<std::optional<RGB16Color>> answers = {std::nullopt, kRed};
  // TColorPatch calls a copy of its picker, so a counter held by value would start again at 0 on
  // each press; the shared one moves on from the cancelled pick to the red.
  patch.SetPicker([&, next = std::make_shared<size_t>()](RGB16Color) { return answers.at((*next)++); });

  Pose(Script().Click(In("ptch"_code)).Click(In("ptch"_code)).Press(Key::kReturn));
  EXPECT_THAT(dialog->events, ElementsAre("1004 ptch"));
  EXPECT_EQ(patch.GetColor(), kRed);
}

TEST_F(Controls, ATallSliderRunsDownwardAndAltSplitsItsPair) {
  constexpr int kHalfThumb = platform::look::kSliderThumbSize / 2;
  Build("TSlider 'sldr' width=22 height=118 align=start; buttons { TButton 'ok  ' \"OK\" }");
  platform::Slider& slider = Item<TSlider>("sldr"_code).Model();
  slider.AddThumb();
  slider.Pair(0, 1);
  // Value 0 lies half a thumb from the top and each further value one pixel lower; 11 is the
  // middle of the width of 22.
  const auto at = [&](int value) { return In("sldr"_code, {kHalfThumb + value, 11}); };
  const auto values = [&] { return std::pair(slider.Value(0), slider.Value(1)); };

  Script script;
  script.Drag(at(0), at(60)).Do([&] { EXPECT_EQ(values(), std::pair(60, 60)); });
  // Alt moves the first thumb alone and splits the pair, so the next drag moves only the second.
  // Dragging the first from 20 past the second at 80 carries it along to 90 and joins them again.
  script.Drag(at(60), at(20), {.alt = true}).Do([&] { EXPECT_EQ(values(), std::pair(20, 60)); });
  script.Drag(at(60), at(80)).Do([&] { EXPECT_EQ(values(), std::pair(20, 80)); });
  Pose(script.Drag(at(20), at(90)).Close());
  EXPECT_EQ(values(), std::pair(90, 90));
  EXPECT_FALSE(slider.IsSplit(0));
}

TEST_F(Controls, AnEmbeddedTextViewIsAsTallAsItsSuperView) {
  Build(
      "TView 'back' height=200 { TEmbeddedTEView 'text' lines=2 chars=20 }; buttons { TButton 'ok  ' \"OK\" "
      "}");
  auto& text = Item<TEmbeddedTEView>("text"_code);
  EXPECT_EQ(text.Size().v, Item<TView>("back"_code).Size().v);
  // The height comes from the 200 of the super view, not from lines=2, so a click 150 down still
  // hits the text.
  Pose(Script().Click(In("text"_code, {150, 20})).Type("Low tide").Close());
  EXPECT_EQ(text.GetText(), "Low tide");
}

TEST_F(Controls, LinesOfTextEndWithCarriageReturns) {
  Build("TEditText 'edit' lines=5; TTEView 'text'; buttons { TButton 'ok  ' \"OK\" }");
  // Each of the three kinds of line ending becomes a single break, which GetText answers as a
  // carriage return.
  Item<TEditText>("edit"_code).SetText("a\rb\r\nc\nd");
  Pose(Script()
           .Click(In("text"_code))
           .Type("a")
           .Press(Key::kReturn)
           .Type("b")
           .ExpectText("a\nb\nc\nd")
           .Close());
  EXPECT_EQ(Item<TEditText>("edit"_code).GetText(), "a\rb\rc\rd");
  EXPECT_EQ(Item<TTEView>("text"_code).GetText(), "a\rb");
}

}  // namespace
