// The colour window, and the dialogs of indexed images.

#include "app/testing/editor_fixture.h"
#include "color/modes/indexed_dialog.h"
#include "color/pickers/swatches.h"
#include "commands/convert/mode_change.h"
#include "document/image/paint_colors.h"
#include "document/view/image_view.h"
#include "tools/base/tool_box.h"

namespace {

// Tests of the windows in which colours are chosen. Each one gathers steps in a Script, plays them
// against the running program, and then reads the paint colours, the list of swatches or the
// document. Points are given as row, then column, and swatches are named by their place counted
// from one, so "Colour 18" is at index 17.
class ChoosingColorsTest : public EditorFixture {
protected:
  static constexpr RGB8 kRed = {255, 0, 0};
  static constexpr RGB8 kBlue = {0, 0, 255};
  inline static const std::string kRedSwatch = "Colour 18";

  static Script& OpenWindow(Script& script) { return script.ChooseMenu({"Tools", "Choose Colours"}); }
  static RGB8 Paint() { return GetPaintColor(PaintColor::kForeground).GetRGB8(); }
  static RGB8 Background() { return GetPaintColor(PaintColor::kBackground).GetRGB8(); }
  static std::vector<RGB8>& Kept() { return GetFeatures().Shared<Swatches>().colors; }

  // The spot holds a function, since the ramp is on the screen only once the window is open, long
  // after the script was put together. The offset is copied into it because the function outlives
  // this call.
  static platform::Spot OnRamp(LongPoint fromMiddle) {
    return platform::Spot([=] { return platform::Named("Range of colours").OnScreen() + fromMiddle; });
  }
};

TEST_F(ChoosingColorsTest, ASwatchAndAClickInThePhotoSetTheTwoColoursAndLeaveTheToolAlone) {
  OpenPhoto({"rb"}, 40);
  SetCurrentTool(ToolId::kWand);
  // Counts tool choices rather than comparing the tool at the end, so that a switch to another
  // tool and back would be noticed too.
  int toolChoices = 0;
  const Connection counting = Tools().toolChosen.Connect([&] { ++toolChoices; });

  Script script;
  OpenWindow(script).Click(kRedSwatch).Click("Second colour").ExpectChecked("Background");
  // The squares are 40 pixels wide, so the drag begins in red and ends at column 50, in blue: the
  // colour is that of the last place. Were the drag to reach the wand, it would leave a selection.
  ExpectNoChange(script.Drag(InPhoto({5, 5}), InPhoto({5, 50})).Click("OK"));
  EXPECT_EQ(Paint(), kRed);
  EXPECT_EQ(Background(), kBlue);
  EXPECT_EQ(toolChoices, 0);
  EXPECT_FALSE(Photo().Selection().HasSelection());
}

TEST_F(ChoosingColorsTest, TheArrowKeysGoToASwatchAndTheSpaceBarTakesIt) {
  OpenPhoto({"."});
  Script script;
  OpenWindow(script).Press(platform::KeyFor('c'), kAlt).Press(Key::kTab);
  // The arrows move only the focus: the swatch they reach is still unchecked until the space bar
  // is pressed.
  script.Press(Key::kHome).Press(Key::kLeft).Press(Key::kRight).Press(Key::kDown).ExpectUnchecked(kRedSwatch);
  Play(script.Press(Key::kSpace).ExpectChecked(kRedSwatch).Click("OK"));
  EXPECT_EQ(Paint(), kRed);
}

TEST_F(ChoosingColorsTest, EachRampGivesTheColourAtThePointer) {
  OpenPhoto({"."});
  const struct {
    std::string ramp;
    LongPoint dragTo;
    RGB8 expected;
  } cases[] = {
      {"Colours", {-200, 0}, {255, 255, 255}}, {"Colours", {200, 0}, {0, 0, 0}},
      {"Colours", {0, 0}, {0, 255, 255}},      {"Greys", {0, 0}, {127, 127, 127}},
      {"Mix", {0, 0}, {127, 0, 127}},          {"Mix", {0, -170}, kRed},
  };
  for (const auto& [ramp, dragTo, expected] : cases) {
    SCOPED_TRACE(ramp);
    // Set anew for each case, since OK in the case before has replaced the paint colour, and "Mix"
    // runs between these two: red at its left end, {127, 0, 127} in its middle.
    PaintColors().SetPaintColors({ColorSpec::FromRGB8(255, 0, 0), ColorSpec::FromRGB8(0, 0, 255)});
    Script script;
    // The drag starts off the middle, so that a case ending at {0, 0} still moves the pointer.
    // Ends of 200 pixels up or down give plain white or black.
    Play(OpenWindow(script).Click(ramp).Drag(OnRamp({10, 90}), OnRamp(dragTo)).Click("OK"));
    for (size_t component = 0; component < 3; ++component) {
      EXPECT_NEAR(Paint()[component], expected[component], 4);
    }
  }
}

TEST_F(ChoosingColorsTest, CancelLosesNoSwatchAndOthersLastUntilTheNextRun) {
  OpenPhoto({"."});
  const RGB8 own = {1, 2, 3};
  PaintColors().SetPaintColor(PaintColor::kForeground, ColorSpec::FromRGB8(1, 2, 3));
  const auto edit = [&](const std::string& button) {
    Script script;
    // Nothing can be removed at first, as no swatch has the paint colour. Adding it twice must
    // leave it in the list once.
    OpenWindow(script).ExpectGreyed("Remove").Click("Add to the List").Click("Add to the List");
    Play(script.Click(kRedSwatch).Click("Remove").Click(platform::Named("Colour 1"), kControl).Click(button));
  };

  edit("Cancel");
  // Cancel brings back the two swatches that were removed but keeps the one that was added.
  std::vector<RGB8> expected = Swatches::Standard();
  expected.push_back(own);
  EXPECT_EQ(Kept(), expected);
  EXPECT_EQ(Paint(), own);

  Kept() = Swatches::Standard();
  edit("OK");
  End();
  OpenPhoto({"."});
  // Red goes by the button and the first swatch by the click with Control. Red stands at 18, so
  // its removal leaves "Colour 1" the same swatch.
  std::erase(expected, kRed);
  expected.erase(expected.begin());
  EXPECT_EQ(Kept(), expected);

  // A list of kMost swatches is full; taking one out makes room again.
  Kept().resize(Swatches::kMost);
  Script script;
  OpenWindow(script).ExpectGreyed("Add to the List").Click("Colour 128").Click("Remove");
  Play(script.ExpectEnabled("Add to the List").Click("Cancel"));
}

TEST_F(ChoosingColorsTest, TheColourTableOfAnIndexedImageIsChangedInOneStep) {
  const std::vector<std::string> item = {"Layers", "Channels", "Colour Table"};
  OpenPhoto({"bb"});
  Play(Script().ExpectGreyed(item));
  IndexedColorTable blues;
  blues.blue.fill(255);
  ConvertDocumentMode(Photo(), {ImageMode::kIndexed, {.palette = PaletteKind::kGiven, .given = blues}});
  // A reference into the document, so the checks below see the table as it is after each change
  // and after the undo.
  const IndexedColorTable& table = Photo().Properties().colorTable;

  // OK with nothing changed must not leave a step to undo.
  Play(Script().ChooseMenu(item).Click("OK").ExpectGreyed({"Edit", "Undo"}));
  Script script;
  script.ChooseMenu(item).Click("Colour 256").ExpectText("take its place").ExpectNoText("Background");
  // The first OK closes the colour window over the table, and the second accepts the table.
  // "Colour 256" is entry 255.
  Play(script.Click(kRedSwatch).Click("OK").ExpectNoText("take its place").Click("OK"));
  EXPECT_EQ((RGB8{table.red[255], table.green[255], table.blue[255]}), kRed);
  Play(Script().ChooseMenu({"Edit", "Undo Colour Table"}));
  EXPECT_TRUE(table == blues);
}

TEST_F(ChoosingColorsTest, TheRegularPatternGoesOnlyWithTheFixedSetOfColours) {
  OpenPhoto({"."});
  const std::string pattern = "Mix dots in a regular pattern";
  IndexedOptions options;
  Script script;
  // The pattern can be chosen only while the fixed set is. Going over to the adaptive colours
  // afterwards must drop it, so the answer is kDiffusion.
  script.ExpectGreyed(pattern).Click("A fixed set, the same for all photos").Click(pattern);
  script.Click("Those that suit this photo best").DoubleClick(platform::Named("At most")).Type("16\n");
  // The dialog opens inside this call, and the steps gathered above are played while it waits for
  // an answer.
  script.Run([&] { options = AskForIndexedOptions(); });
  EXPECT_EQ(options.palette, PaletteKind::kAdaptive);
  EXPECT_EQ(options.dither, DitherKind::kDiffusion);
  EXPECT_EQ(options.colorCount, 16);
}

}  // namespace
