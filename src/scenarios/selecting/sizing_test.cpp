// Photo Size and Add a Margin.

#include "app/testing/editor_fixture.h"
#include "commands/canvas/resize_commands.h"
#include "commands/canvas/size_menu.h"
#include "document/new_image/size_entries.h"
#include "document/testing/layered_documents.h"
#include "framework/features/features.h"
#include "shell/preferences_record.h"

namespace {

// Plays the size dialogs from the menus and checks pixels, resolution and undo, and goes straight
// to the commands and to SizeEntries where no dialog is needed. Open shows a photo and then sets
// the ruler unit, which decides how a typed number is read. At the usual scale a cell is 36
// pixels, or half an inch at the photo's 72 pixels per inch, and the expected sizes follow from
// that. Sizes are height then width, though the dialogs show the width first.
class SizingTest : public EditorFixture {
protected:
  void Open(const Sketch& sketch, RulerUnit unit, int scale = 36) {
    OpenPhoto(sketch, scale);
    PreferencesRecord preferences = GetPreferences();
    preferences.rulerUnit = unit;
    ApplyPreferences(preferences);
  }
};

TEST_F(SizingTest, PixelsScaleThePhoto) {
  Open({"rg"}, RulerUnit::kPixels);
  ExpectNoChange(Script().ChooseMenu({"Size", "Photo Size"}).Press(Key::kReturn));
  // The number goes to the width, and the height follows in proportion: 72 by 36 becomes 20 by 10.
  ExpectUndoAndRedo("Photo Size", Script()
                                      .ChooseMenu({"Size", "Photo Size"})
                                      .Type("20")
                                      .ExpectText("20 × 10 pixels")
                                      .Press(Key::kReturn));
  EXPECT_EQ(SketchOf(Photo(), 10), Sketch{"rg"});
}

// Keeping the pixels changes the resolution: 36 pixels over 0.25 inch make 144, and 1500 over 5
// inches make 300. A small photo without the full dialog keeps its resolution and is scaled to
// 0.25 × 72 = 18 pixels.
TEST_F(SizingTest, ALengthKeepsThePixelsOfALargePhotoAndInTheFullDialog) {
  const struct {
    bool isFull;
    int side;
    const char* inches;
    ImageSize result;
  } cases[] = {{true, 36, "0.25", {{36, 36}, IntToFixed(144)}},
               {false, 36, "0.25", {{18, 18}, IntToFixed(72)}},
               {false, 1500, "5", {{1500, 1500}, IntToFixed(300)}}};
  for (const auto& each : cases) {
    Open({"r"}, RulerUnit::kInches, each.side);
    // The flag is captured by value, so the hook does not lean on the loop's variable.
    GetFeatures().Shared<SizeHooks>().offersFullDialog = [isFull = each.isFull] { return isFull; };
    Play(Script().ChooseMenu({"Size", "Photo Size"}).Type(each.inches).Press(Key::kReturn));
    EXPECT_EQ(ImageSize::Of(Photo()), each.result);
  }
}

// The proposal applies to the longer side, here the height of 72. 20 gives 20 by 10, but 100 would
// enlarge the photo, so it keeps its size. Each pass opens a new photo because the first one
// shrinks it.
TEST_F(SizingTest, AProposalIsFilledInForALargerPhoto) {
  for (const auto& [proposed, size] : {std::pair{20, LongPoint{20, 10}}, std::pair{100, LongPoint{72, 36}}}) {
    Open({"r", "g"}, RulerUnit::kInches);
    SizeHooks& hooks = GetFeatures().Shared<SizeHooks>();
    hooks.proposedSide = [side = proposed] { return side; };
    Play(Script().ChooseMenu({"Size", "Photo Size"}).Press(Key::kReturn));
    EXPECT_EQ(Photo().GetBounds().Size(), size);
  }
}

TEST_F(SizingTest, AMarginLiesAroundThePhotoAndCuttingAsksFirst) {
  Open({"r"}, RulerUnit::kPixels);
  const std::vector<std::string> item = {"Size", "Add a Margin"};
  // 108 pixels are three cells, with the photo in the middle one.
  ExpectUndoAndRedo("Add a Margin", Script().ChooseMenu(item).Type("108").Press(Key::kReturn));
  ExpectPhoto({".r."});
  // Going down to two cells with the photo held at the bottom right loses the leftmost cell, and
  // the question has to be answered before anything is cut.
  ExpectUndoAndRedo(
      "Add a Margin",
      Script().ChooseMenu(item).Type("72").Click("Bottom right").Click("Change").Click("Cut Off"));
  ExpectPhoto({"r."});
}

TEST_F(SizingTest, TheWindowMenuHandsAPhotosSizeToTheDialog) {
  OpenPhoto({"rgb"}, 10).SetResolution(IntToFixed(200));
  const auto takeSize = [](const std::vector<std::string>& item) {
    // Choosing a photo from the Window menu while the dialog is open fills in its size. The title
    // check makes sure that the photo measured afterwards is the one the dialog worked on, not
    // Photo 1 brought to the front.
    Play(Script().ChooseMenu(item).ChooseMenu({"Window", "1 Photo 1"}).Press(Key::kReturn));
    EXPECT_NE(Photo().GetTitle(), "Photo 1");
    return ImageSize::Of(Photo());
  };
  OpenPhoto({"r"}, 5);
  EXPECT_EQ(takeSize({"Size", "Photo Size"}), (ImageSize{{10, 30}, IntToFixed(200)}));
  OpenPhoto({"r"}, 5);
  // A margin takes over the pixels but leaves the photo its own resolution of 72.
  EXPECT_EQ(takeSize({"Size", "Add a Margin"}), (ImageSize{{10, 30}, IntToFixed(72)}));
  // It keeps the unit that was used last, at first that of the country.
  EXPECT_EQ(takeSize({"File", "New"}), (ImageSize{{10, 30}, IntToFixed(200), DensityUnit::kPerCentimeter}));
}

TEST_F(SizingTest, LayersComeThroughAndAreUndoneExactly) {
  OpenPhoto(NewLayeredDocument()->ImageData());
  const auto before = CopyOfDocument(Photo());
  // All three are made for the photo as it is now, so each has to be undone exactly before the
  // next is done. They change pixels and resolution, the resolution alone, and the canvas.
  const std::unique_ptr<TImageCommand> commands[] = {
      NewResizeCommand(Photo(), {{7, 50}, IntToFixed(100)}),
      NewResizeCommand(Photo(), {Photo().GetBounds().Size(), IntToFixed(300)}),
      NewCanvasSizeCommand(Photo(), {9, 61}, Anchor::kBottom)};
  for (const auto& command : commands) {
    command->DoIt();
    EXPECT_NE(ImageSize::Of(Photo()), ImageSize::Of(*before));
    EXPECT_TRUE(IsMergedImageFresh(Photo()));
    command->UndoIt();
    EXPECT_TRUE(AreDocumentsEqual(Photo(), *before));
  }
}

TEST_F(SizingTest, ANumberThatWasJustTypedIsMeantInTheUnitChosenNext) {
  const std::vector<std::string> items[] = {
      {"Size", "Photo Size"}, {"Size", "Add a Margin"}, {"File", "New"}};
  for (const std::vector<std::string>& item : items) {
    Open({"rg"}, RulerUnit::kCentimeters);
    Script script;
    // Centimetres are current, and Tab leads from the width to its unit. Two steps up reach
    // pixels, and the 900 just typed stays 900 instead of being converted.
    script.ChooseMenu(item).Press(platform::KeyFor('w'), kAlt).Type("900\t");
    script.Press(Key::kUp).Press(Key::kUp).ExpectText("900 × ");
    // One step down from pixels is inches, so the 5 is read as 5 × 72 = 360 pixels.
    Play(script.Press(Key::kTab, kShift)
             .Type("5\t")
             .Press(Key::kDown)
             .ExpectText("360 × ")
             .Press(Key::kEscape));
  }
}

TEST_F(SizingTest, TheNumberThatIsShownMeansThePresentSize) {
  Open({"rg"}, RulerUnit::kCentimeters);
  // 72 pixels are 2.54 cm. 2.5 cm would be about 71 pixels, and typing the number first shown must
  // lead back to 72 exactly, or Return would change the photo.
  ExpectNoChange(Script()
                     .ChooseMenu({"Size", "Add a Margin"})
                     .ExpectText("2.54 cm × 1.27 cm")
                     .Type("2.5\t")
                     .Press(Key::kTab, kShift)
                     .Type("2.54\n"));
}

TEST_F(SizingTest, AnotherResolutionLeavesTheSelection) {
  Open({"rg"}, RulerUnit::kPixels);
  Photo().Selection().SetSelection(NewConstantPixelBuffer({5, 5, 20, 30}, 8, 255));
  // With the ruler in pixels a new resolution resamples nothing, so the selection keeps its place.
  ExpectUndoAndRedo(
      "Photo Size",
      Script().ChooseMenu({"Size", "Photo Size"}).Press(platform::KeyFor('r'), kAlt).Type("200\n"));
  EXPECT_EQ(Photo().Resolution(), IntToFixed(200));
  EXPECT_EQ(Photo().Selection().GetSelectionMask().rect, (LongRect{5, 5, 20, 30}));
}

TEST(SizeEntriesTest, AResolutionKeepsWhatIsEnteredAsALength) {
  using Link = SizeEntries::Link;
  constexpr int kPercent = 1;
  constexpr int kPixels = 2;
  constexpr int kInches = 3;
  // Lengths are 1.01 and 2 inches at first. Where a side is held as a length, 300 per inch makes
  // 303 and 600 pixels; a side in pixels, a link to the pixels, or a percentage in a proportional
  // pair keeps the old count.
  const std::tuple<Link, BasicPoint<int>, LongPoint> cases[] = {
      {Link::kPixels, {kInches, kInches}, {101, 200}},
      {Link::kProportions, {kInches, kInches}, {303, 600}},
      {Link::kProportions, {kPercent, kInches}, {101, 200}},
      {Link::kNone, {kPixels, kInches}, {101, 600}},
  };
  for (const auto& [link, units, pixels] : cases) {
    SizeEntries entries({{101, 200}, IntToFixed(100)}, SizeEntries::LeadingUnits::kPercentAndPixels,
                        LengthUnit::kInches, link);
    entries.units = units;
    // The resolution arrives digit by digit. At 3 per inch, 1.01 inches round to 3 pixels, and
    // going on from those would end at 300 instead of 303, so the result must come from the length
    // as entered.
    for (const double typed : {3, 30, 300}) entries.SetResolution(typed);
    EXPECT_EQ(entries.Result().value().pixels, pixels);
  }
}

}  // namespace
