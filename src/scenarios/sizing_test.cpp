// Photo Size and Add a Margin.

#include "app/testing/editor_fixture.h"
#include "commands/canvas/size_entries.h"
#include "document/testing/layered_documents.h"
#include "shell/preferences_record.h"

namespace {

// Plays the Photo Size and Add a Margin dialogs, then tests the commands and the arithmetic of the
// entries without a dialog. Open draws squares of 36 pixels and applies the current preferences
// with just the ruler unit changed, which decides whether a number typed into the next dialog
// counts as pixels or as a length.
class SizingTest : public EditorFixture {
protected:
  void Open(const Sketch& sketch, RulerUnit unit) {
    OpenPhoto(sketch, 36);
    PreferencesRecord preferences = GetPreferences();
    preferences.rulerUnit = unit;
    ApplyPreferences(preferences);
  }
};

TEST_F(SizingTest, PixelsScaleThePhotoAndALengthOnlyChangesItsResolution) {
  Open({"rg"}, RulerUnit::kPixels);
  ExpectUndoAndRedo("Photo Size", Script()
                                      .ChooseMenu({"Size", "Photo Size"})
                                      .Type("20")
                                      .ExpectText("20 × 10 pixels")
                                      .Press(Key::kReturn));
  EXPECT_EQ(SketchOf(Photo(), 10), Sketch{"rg"});

  Open({"rg"}, RulerUnit::kInches);
  ExpectNoChange(Script().ChooseMenu({"Size", "Photo Size"}).Press(Key::kReturn));
  ExpectUndoAndRedo("Photo Size",
                    Script().ChooseMenu({"Size", "Photo Size"}).Type("0.25").Press(Key::kReturn));
  // 72 pixels over 0.25 inches make 288 to the inch; the pixels themselves stay as they were.
  EXPECT_EQ(ImageSize::Of(Photo()), (ImageSize{{36, 72}, IntToFixed(288)}));
}

TEST_F(SizingTest, AMarginLiesAroundThePhotoAndCuttingAsksFirst) {
  Open({"r"}, RulerUnit::kPixels);
  const std::vector<std::string> item = {"Size", "Add a Margin"};
  ExpectUndoAndRedo("Add a Margin", Script().ChooseMenu(item).Type("108").Press(Key::kReturn));
  // The photo of 36 pixels sits in the middle of 108, with (108 - 36) / 2 = 36 on either side. The
  // next change keeps the 72 pixels at the right, so it cuts off the left margin.
  ExpectPhoto({".r."});
  ExpectUndoAndRedo(
      "Add a Margin",
      Script().ChooseMenu(item).Type("72").Click("Bottom right").Click("Change").Click("Cut Off"));
  ExpectPhoto({"r."});
}

TEST_F(SizingTest, LayersComeThroughAndAreUndoneExactly) {
  OpenPhoto(NewLayeredDocument()->ImageData());
  const auto before = CopyOfDocument(Photo());
  const std::unique_ptr<TImageCommand> commands[] = {
      NewResizeCommand(Photo(), {{7, 50}, IntToFixed(100)}),
      NewResizeCommand(Photo(), {Photo().GetBounds().Size(), IntToFixed(300)}),
      NewCanvasSizeCommand(Photo(), {9, 61}, Anchor::kBottom)};
  // All three commands were made from the same document, so each undo has to restore it exactly
  // before the next one runs.
  for (const auto& command : commands) {
    command->DoIt();
    EXPECT_NE(ImageSize::Of(Photo()), ImageSize::Of(*before));
    EXPECT_TRUE(IsMergedImageFresh(Photo()));
    command->UndoIt();
    EXPECT_TRUE(AreDocumentsEqual(Photo(), *before));
  }
}

TEST(SizeEntriesTest, AResolutionKeepsWhatIsEnteredAsALength) {
  using Link = SizeEntries::Link;
  constexpr int kInches = SizeEntries::kPixels + 1;
  const std::tuple<Link, BasicPoint<int>, LongPoint> cases[] = {
      {Link::kPixels, {kInches, kInches}, {101, 200}},
      {Link::kProportions, {kInches, kInches}, {303, 600}},
      {Link::kProportions, {SizeEntries::kPercent, kInches}, {101, 200}},
      {Link::kNone, {SizeEntries::kPixels, kInches}, {101, 600}},
  };
  for (const auto& [link, units, pixels] : cases) {
    SizeEntries entries({{101, 200}, IntToFixed(100)}, kInches, link);
    entries.units = units;
    // The resolution arrives as it would be typed, digit by digit. 101 pixels at 100 to the inch
    // are 1.01 inches, which give 303 at 300. Had the length been worked out again from the 3
    // pixels of the first step, the end would be 300.
    for (const double typed : {3, 30, 300}) entries.SetResolution(typed);
    EXPECT_EQ(entries.Result().value().pixels, pixels);
  }
}

}  // namespace
