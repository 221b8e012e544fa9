/*
 * Drives the scratch pad through its menu, its lock and drags from a photo, and judges the outcome
 * mostly by the colour of single pixels on the pad. The steps pile up in one script, which the
 * tests share with the helper for the pad's own menu, and Play carries them out. The pad's view is
 * looked up anew for each check, so the helpers go on working after End and Start have begun
 * another run. Across such a restart the pad's picture and its lock have to survive.
 */
#include <gtest/gtest.h>

#include "app/testing/editor_fixture.h"
#include "codes/commands/selection.h"
#include "commands/fill/pattern.h"
#include "commands/selection/selection_commands.h"
#include "document/view/image_view.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/file_replacement.h"
#include "framework/palettes/palette_manager.h"

namespace {

class ScratchPadTest : public EditorFixture {
protected:
  // The image view is the first child of the hole. The cast to a reference throws if that child is
  // of another kind.
  static TImageView& PadView() {
    TView& hole = Palettes().FindPanelById("scra"_code)->RequireSubView<TView>("iscr"_code);
    return dynamic_cast<TImageView&>(*hole.SubViews().front());
  }
  static RGB8 PadColorAt(LongPoint point) {
    const ChannelSet pad = PadView().Document().GetChannels();
    return {pad[0]->GetPixel(point), pad[1]->GetPixel(point), pad[2]->GetPixel(point)};
  }
  // A cleared pad is white and would pass the second test, since 255 > 250. It is the black at
  // {139, 9} that tells the spectrum from it.
  static bool ShowsSpectrum() {
    return PadColorAt({139, 9}) == RGB8{0, 0, 0} && PadColorAt({70, 0})[0] > 250;
  }

  Script& Choose(const std::string& item) { return script.Click("Scratch Pad menu").ChooseMenu({item}); }

  Script script;
};

TEST_F(ScratchPadTest, IsSavedLoadedLockedAndKeptAndADamagedFileCostsNothing) {
  Start();
  Play(script.ChooseMenu({"Tools", "Show Scratch Pad"}));
  EXPECT_TRUE(ShowsSpectrum());
  const std::string path = home.Path() / "pad";
  Play(Choose("Save").Type(path + "\n"));
  Play(Choose("Clear"));
  EXPECT_EQ(PadColorAt({139, 9}), (RGB8{255, 255, 255}));

  const std::filesystem::path file = path + ".osr";
  const std::vector<uint8_t> whole = ReadFileContents(file);
  ReplaceFileContents(file, std::span(whole).first(whole.size() - 9));
  // The file has lost its last 9 bytes, so loading ends in a message. That the pad stayed white is
  // seen after the restart.
  Play(Choose("Load").Type(file.string() + "\n").ExpectText("load the scratch pad").Click("OK"));
  Play(script.Click("Locked"));

  End();
  Start();
  EXPECT_EQ(PadColorAt({139, 9}), (RGB8{255, 255, 255}));
  Play(script.ExpectChecked("Locked"));
  Play(Choose("Locked").ExpectUnchecked("Locked"));
  ReplaceFileContents(file, whole);
  Play(Choose("Load").Type(file.string() + "\n"));
  EXPECT_TRUE(ShowsSpectrum());
}

TEST_F(ScratchPadTest, TakesWhatIsDroppedOnItUnlessLocked) {
  OpenPhoto({"gggg", "gggg", "gggg", "gggg"});
  Play(script.ChooseMenu({"Edit", "Select All"}));
  ChooseTool("Move");
  Play(script.ChooseMenu({"Tools", "Show Scratch Pad"}).Click("Locked"));
  const platform::Spot inPhoto([] { return ActiveImageView()->LocalToScreenPoint({2, 2}); });
  const platform::Spot inPad([] { return PadView().LocalToScreenPoint({20, 20}); });
  const RGB8 before = PadColorAt({20, 20});
  Play(script.Drag(inPhoto, inPad));
  EXPECT_EQ(PadColorAt({20, 20}), before);
  Play(script.Click("Locked").Drag(inPhoto, inPad));
  EXPECT_EQ(PadColorAt({20, 20}), (RGB8{0, 255, 0}));
  // Dropping copies: the selected green stays in the photo.
  ExpectPhoto({"gggg", "gggg", "gggg", "gggg"});
  Play(script.Click("Locked"));
  EXPECT_EQ(PadColorAt({20, 20}), (RGB8{0, 255, 0}));
}

TEST_F(ScratchPadTest, PastesAndCopies) {
  OpenPhoto({"g"}, 300);
  Play(script.ChooseMenu({"Edit", "Select All"}).ChooseMenu({"Edit", "Copy"}));
  Play(script.ChooseMenu({"Tools", "Show Scratch Pad"}));
  Play(Choose("Paste"));
  EXPECT_EQ(PadColorAt({20, 20}), (RGB8{0, 255, 0}));

  Play(Choose("All Colours"));
  Play(Choose("Copy").ChooseMenu({"Edit", "Paste"}));
  EXPECT_EQ(Photo().ImageData()->GetTargetLayerRef()->GetBounds().Size(), PadView().ImageSize());
}

TEST_F(ScratchPadTest, TakesAWholePhotoWhenNothingIsSelected) {
  OpenPhoto({"gggg", "gggg", "gggg", "gggg"});
  ChooseTool("Move");
  // Given as a function, so that the place can be worked out when the drag needs it; the pad has
  // not been asked for yet at this point.
  const platform::Spot inPad([] { return PadView().LocalToScreenPoint({20, 20}); });
  Play(script.ChooseMenu({"Tools", "Show Scratch Pad"}).Drag(InPhoto({20, 20}), inPad));
  EXPECT_EQ(PadColorAt({20, 20}), (RGB8{0, 255, 0}));
  ExpectPhoto({"gggg", "gggg", "gggg", "gggg"});
}

TEST_F(ScratchPadTest, ARectangleOnItBecomesThePattern) {
  OpenPhoto({"g"});
  Play(script.ChooseMenu({"Tools", "Show Scratch Pad"}).ExpectGreyed({"Effects", "Use as Pattern"}));
  // The rectangle is 7 rows by 9 columns with its corner at {60, 20}, so pixel {2, 3} of the
  // pattern has to match {62, 23} of the pad.
  PostEvent(NewRectSelectionCommand(kCmdSelectAll, PadView(), {60, 20, 67, 29}));
  Play(script.ChooseMenu({"Effects", "Use as Pattern"}));
  ASSERT_TRUE(CurrentPattern());
  EXPECT_EQ(CurrentPattern()->channels[1]->GetPixel({2, 3}), PadColorAt({62, 23})[1]);
}

TEST_F(ScratchPadTest, CannotBeTrimmed) {
  Start();
  ChooseTool("Trim");
  Play(script.ChooseMenu({"Tools", "Show Scratch Pad"}));
  const platform::Spot inPad([] { return PadView().LocalToScreenPoint({20, 20}); });
  Play(script.Click(inPad).ExpectText("always keeps its size").Click("OK"));
}

}  // namespace
