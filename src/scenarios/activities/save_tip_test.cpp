/*
 * Saves one photo as a copy four times and compares the tips each save leaves. The first three
 * saves stay silent, and only the JPEG made after Photo Size has shrunk the photo brings the tip.
 */
#include "codes/product/tips.h"
#include "document/formats/format_list.h"
#include "scenarios/testing/sources_fixture.h"

namespace {

using TipAfterSaving = SourcesFixture;

TEST_F(TipAfterSaving, ComesForAJpegOfAPhotoThatAnActivityHasMadeSmaller) {
  OpenPhoto({"r"});
  NoteTips();
  const auto tipsOfSaving = [&](const std::string& name) {
    Settle();
    // Tips noted while earlier steps settled are dropped here, so the returned list belongs to
    // this save alone.
    tips.clear();
    Photo().GetFileHandler().SaveTo(home.Path() / name, FileFormatForName(name)->CloneFormat(),
                                    SaveKind::kCopy);
    Settle();
    return tips;
  };
  EXPECT_THAT(tipsOfSaving("before.jpg"), testing::IsEmpty());
  Play(Script().Click("Print & share").Click("On screen").Click(InGuide("Profile picture")).Click(Step(1)));
  EXPECT_THAT(tipsOfSaving("same.jpg"), testing::IsEmpty());
  Play(Script().ChooseMenu({"Edit", "Select All"}).ChooseMenu({"Size", "Photo Size"}).Type("5\n"));
  EXPECT_THAT(tipsOfSaving("small.png"), testing::IsEmpty());
  EXPECT_THAT(tipsOfSaving("small.jpg"), testing::ElementsAre(kTipSaveUnderNewName));
}

}  // namespace
