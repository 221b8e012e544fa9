// The activity "Panorama", with the real hugin-tools and enblend.

#include <filesystem>
#include <fstream>

#include "codes/product/tips.h"
#include "core/scope_guard.h"
#include "document/saving/open_hooks.h"
#include "document/view/image_window.h"
#include "product/controller/product_hooks.h"
#include "product/sources/panorama/stitch_folder.h"
#include "scenarios/testing/scene_crops.h"
#include "scenarios/testing/sources_fixture.h"
#include "testing/printers.h"

namespace {

// Walks through the Panorama activity from open photos to one joined picture and checks, when
// joining fails, what stays open. Begin opens some photos, goes to the step that gathers them and
// lets the rest arrive there; Join adds the remaining clicks. The hook that Begin installs answers
// for photos with changes and notes their addresses in held. StitchFolder is tested apart from the
// activity, on real folders.
class Panorama : public SourcesFixture {
protected:
  // Leaves off at the step Photos.
  void Begin(std::vector<ImageDataRef> images, size_t openBefore = 1) {
    for (size_t index = 0; index < openBefore; ++index) OpenPhoto(images[index]);
    NoteTips();
    GetProductHooks().keepChanges = [this](TImageDocument& photo, PhotoFate) {
      held.push_back(&photo);
      return true;
    };
    Play(Script()
             .Click(platform::Named("Get photo", "Sections"))
             .Click(InGuide("Several photos"))
             .Click(InGuide("Panorama"))
             .Click(Step(1))
             .Click(InGuide("Side by side"))
             .Click(Step(2)));
    // These come while the activity is waiting at its step, so it has to be told of them through
    // the opened hook.
    for (const ImageDataRef& image : images | std::views::drop(openBefore))
      GetOpenHooks().opened.Emit(OpenPhoto(image));
    Settle();
  }

  // Returns a reference to the temporary script it was given, so the result has to be used within
  // the same statement.
  static Script& Join(Script&& script) {
    return script.Click(Step(3)).Click(Step(4)).Click(Step(5)).Click(InGuide("Join photos"));
  }

  static void ExpectInARow() {
    const std::vector<TImageView*> views = AllImageViews();
    ASSERT_EQ(views.size(), 3);
    for (const size_t left : {0, 1}) {
      EXPECT_LT(views[left]->ImageWindow().PlatformWindow().Bounds().right,
                views[left + 1]->ImageWindow().PlatformWindow().Bounds().left);
    }
  }

  std::vector<const TImageDocument*> held;
};

TEST_F(Panorama, JoinsThreeCropsInTheOrderOfTheirWindows) {
  Begin({CropOfScene(1, 0), CropOfScene(1, 360), CropOfScene(1, 180)});
  // The crop at 180 was opened last, after those at 0 and 360. Its window is moved between theirs,
  // so the order of opening would join them wrongly and the order of the windows does not.
  TImageDocument& middle = Photo();
  middle.Safety().Change();
  middle.Windows().front()->SetLocation({20, 60});
  Play(Join(Script()));

  ASSERT_EQ(CountPhotos(), 1);
  EXPECT_NEAR(Photo().GetBounds().Width(), kSizeOfScene.h, kSizeOfScene.h / 8);
  EXPECT_NEAR(Photo().GetBounds().Height(), kSizeOfScene.v, kSizeOfScene.v / 5);
  EXPECT_EQ(Photo().CountChannels(), 3);
  EXPECT_TRUE(Photo().NeedsSaving());
  // The photo has been closed by now, so its address is compared but must not be followed. The
  // other two had no changes to ask about.
  EXPECT_THAT(held, testing::ElementsAre(&middle));
}

TEST_F(Panorama, TakesThePhotosThatAreOpenAndPutsThemInARow) {
  Begin({ImageOf({"r"}, 50), ImageOf({"g"}, 50), ImageOf({"b"}, 50)}, 3);
  EXPECT_THAT(tips, testing::ElementsAre(kTipGoOn));
  ExpectInARow();
}

TEST_F(Panorama, PhotosThatDoNotOverlapStayOpen) {
  Begin({CropOfScene(1, 0), CropOfScene(2, 0)});
  Play(Join(Script()).ExpectText("do not seem to overlap").Click("OK"));
  EXPECT_EQ(CountPhotos(), 2);

  // The failed try has to leave the step usable, and breaking off the second one costs neither a
  // photo nor an alert.
  Play(Script().Click(InGuide("Join photos")).PressDuringWork(Key::kEscape));
  EXPECT_EQ(CountPhotos(), 2);
  EXPECT_THAT(reportedAlerts, testing::IsEmpty());
}

TEST_F(Panorama, WithoutTheStitcherItSaysWhatToInstall) {
  // Until the test ends, programs are looked for in a folder that holds neither tool.
  const ScopedEnvironment noTools("PATH", home.Path());
  Begin({ImageOf({"r"}, 50), ImageOf({"g"}, 50), ImageOf({"b"}, 50)});
  Play(Script().Click(InGuide("Open")));
  EXPECT_THAT(tips, testing::ElementsAre(kTipAddPhotos, kTipThreePhotosAtMost, kTipNextPhoto, kTipHappyWithIt,
                                         kTipNoMorePhotos));

  Play(Join(Script()).ExpectText("hugin-tools and enblend").Click("OK"));
  ExpectInARow();
}

TEST(StitchFolderTest, OnlyWhatAKilledProgramLeftIsCleared) {
  const StitchFolder atWork;
  const std::filesystem::path disk = atWork.Path().parent_path();
  // The first carries the prefix of a stitch folder but has no running owner; the second shares
  // just the beginning of that prefix. Together with atWork, which is in use, they show that both
  // the name and the owner count.
  const std::filesystem::path forgotten = disk / "brevanto-panorama-forgotten",
                              notOurs = disk / "brevanto-holidays";
  const ScopeExit clear([&] { std::filesystem::remove_all(notOurs); });
  for (const auto& folder : {forgotten, notOurs}) {
    std::filesystem::create_directory(folder);
    std::ofstream(folder / "1.bmp") << "pixels";
  }

  RemoveForgottenStitchFolders();

  EXPECT_FALSE(std::filesystem::exists(forgotten));
  EXPECT_TRUE(std::filesystem::exists(notOurs / "1.bmp") && std::filesystem::exists(atWork.Path()));
}

}  // namespace
