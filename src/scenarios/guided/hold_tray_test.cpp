// The Hold tray, which must lose nothing.

#include "app/testing/editor_fixture.h"
#include "codes/product/hold.h"
#include "document/new_image/new_image.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "foundation/files/file_replacement.h"
#include "foundation/files/paths.h"
#include "foundation/testing/hostile_disk.h"
#include "framework/palettes/palette_manager.h"
#include "product/controller/product_app.h"
#include "product/galleries/thumbnails/thumb_entry.h"
#include "product/hold/hold_folder.h"
#include "testing/printers.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Plays user scripts against the tray and then compares the names in its folder with what should
// be there. Hold opens a photo and stores it through the menu, while AskToHold stops at the
// question for a name, so a test can type, accept or cancel. HeldNames sorts the display names, so
// no expectation depends on the order in which the disk lists them.
class HoldTray : public EditorFixture {
protected:
  // Gives back a reference to the temporary it was passed, so the chain must be used up within the
  // same expression.
  static Script& AskToHold(Script&& script) {
    return script.ChooseMenu({"File", "Gallery and Tray", "Put in the Tray"});
  }
  void Hold(const Sketch& sketch, const std::string& name) {
    OpenPhoto(sketch);
    Play(AskToHold(Script()).Type(name).Press(Key::kReturn));
  }

  static bool IsTrayShown() { return Palettes().FindPanelById("hold"_code)->IsPanelShown(); }
  static std::vector<std::string> HeldNames() {
    std::vector<std::string> names;
    for (const auto& file : ListFolder(HoldFolder())) names.push_back(GetDisplayName(file));
    std::ranges::sort(names);
    return names;
  }
};

TEST_F(HoldTray, KeepsLayersThroughAKillAndGivesBackACopy) {
  AddNoiseLayer(OpenPhoto({"rg"}), 3);

  // Taken before the photo is held, to be compared with the layer that comes back.
  const Sketch looks = SketchOf(Photo(), 1);
  EXPECT_FALSE(IsTrayShown());
  Play(AskToHold(Script()).Type("Beach").Press(Key::kReturn));
  EXPECT_FALSE(ActiveImageView());
  EXPECT_TRUE(IsTrayShown());
  // Nothing is saved between Abandon and Start, so both layers and their pixels can only come from
  // the tray's folder.
  Abandon();

  Start();
  Play(Script().DoubleClick(platform::Named("Beach")));
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 2);
  EXPECT_EQ(SketchOf(Photo(), 1), looks);
  EXPECT_TRUE(Photo().GetFileHandler().Origin().empty()) << "no Save may lead back into the tray";
  EXPECT_FALSE(Photo().NeedsSaving());

  Script script;
  // The photo is still open, so the held file must stay even though Delete is confirmed.
  script.Click(platform::Named("Beach", "Hold tray")).Press(Key::kDelete).Click("Delete");
  Play(script.ExpectText("It is open at the moment").Click("OK"));
  EXPECT_THAT(HeldNames(), ElementsAre("Beach"));
}

TEST_F(HoldTray, NoNameReplacesAPhotoOrLeadsOutOfTheTray) {
  Hold({"r"}, "Beach");
  Hold({"g"}, "beach");
  // Case does not count when names collide: "beach" became "beach 2", and this "Beach" becomes
  // "Beach 3". "../up" turns into "-up", " . " leaves no name and becomes "Photo", and the dot of
  // "v1.2" is kept.
  for (const std::string name : {"Beach", "../up", " . ", "v1.2"}) WriteHeldCopy(OpenPhoto({"b"}), name);
  EXPECT_THAT(HeldNames(), ElementsAre("-up", "Beach", "Beach 3", "Photo", "beach 2", "v1.2"));
}

TEST_F(HoldTray, ANewPhotoIsNotNamedLikeAHeldOne) {
  Start();
  const std::string name = ProposeTitleOfNewPhoto();
  Hold({"r"}, name);
  EXPECT_NE(ProposeTitleOfNewPhoto(), name);
}

TEST_F(HoldTray, CancelAndAFullDiskCloseNothingAndLeaveNothingBehind) {
  AddNoiseLayer(OpenPhoto({"rg"}, 100), 3);
  ExpectNoChange(AskToHold(Script()).Click("Cancel"));

  std::optional<FileSizeLimit> fullDisk;
  // The limit holds only while the file is written. It is lifted before OK, so it cannot disturb
  // what follows the alert.
  ExpectNoChange(AskToHold(Script())
                     .Do([&] { fullDisk.emplace(2000); })
                     .Press(Key::kReturn)
                     .Do([&] { fullDisk.reset(); })
                     .Click("OK"));
  EXPECT_EQ(reportedAlerts.size(), 1u);
  // A file broken off halfway would show up here.
  EXPECT_THAT(HeldNames(), IsEmpty());
}

TEST_F(HoldTray, DeletesOnlyAfterAskingAndGoesWithItsLastPhoto) {
  Hold({"r"}, "Beach");
  // A file that is no photo. It is listed by HeldNames, but must not keep the tray on screen.
  ReplaceFileContents(HoldFolder() / "notes.txt", {});
  // Return at the question keeps the photo; it takes a click on Delete to remove it.
  Play(Script()
           .Click(platform::Named("Beach"))
           .Press(Key::kBackspace)
           .ExpectText("Delete “Beach”")
           .Press(Key::kReturn));
  EXPECT_THAT(HeldNames(), ElementsAre("Beach", "notes"));
  Play(Script().Click(platform::Named("Beach")).Press(Key::kDelete).Click("Delete"));
  EXPECT_THAT(HeldNames(), ElementsAre("notes"));
  EXPECT_FALSE(IsTrayShown());
}

TEST_F(HoldTray, ItsButtonsAskForAChoiceAndAddThatAsALayer) {
  Hold({"rrrr", "rrrr"}, "Red");
  Hold({"b"}, "Blue");
  OpenPhoto({"gg", "gg", "gg"});
  const auto pressAdd = [] { ProductApp().DoCommand(kCmdAddFromTray); };
  ExpectNoChange(Script().Do(pressAdd).ExpectText("Choose a photo").Click("OK"));
  ExpectUndoAndRedo("Add Photo", Script().Click(platform::Named("Red")).Do(pressAdd));
  // Red is twice as wide as the page, so it is halved to one row of two and lies in the middle of
  // the three rows.
  ExpectPhoto({"gg", "rr", "gg"});

  // With the handles still around it.
  Play(Script().Do(pressAdd));
  Play(AskToHold(Script()).Type("Both").Press(Key::kReturn).DoubleClick(platform::Named("Both")));
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 3);
}

TEST_F(HoldTray, WarnsWhenTheTwentiethPhotoArrives) {
  Hold({"r"}, "Beach");
  const std::filesystem::path first = ListFolder(HoldFolder()).front();
  // The numbers 2 to 19 make 18 copies, 19 photos with "Beach", so the next one held is the
  // twentieth.
  for (int number = 2; number < 20; ++number)
    std::filesystem::copy_file(first, HoldFolder() / (std::to_string(number) + first.extension().string()));
  Play(Script().PassTime(std::chrono::seconds(1)));
  OpenPhoto({"g"});
  Play(AskToHold(Script()).Press(Key::kReturn).ExpectText("The Hold tray is filling up.").Click("OK"));
}

TEST_F(HoldTray, NoticesWhatOtherProgramsDoToItsFolder) {
  Hold({"r"}, "Beach");
  // The folder itself goes, not just its files, and the tray must hide without a command from the
  // user.
  std::filesystem::remove_all(HoldFolder());
  Play(Script().PassTime(std::chrono::seconds(1)));
  EXPECT_FALSE(IsTrayShown());
}

}  // namespace
