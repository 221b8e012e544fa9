/*
 * Checks path questions, shortened names, file types and volumes, with real files in a temporary
 * folder where the disk matters. Alerts are recorded and answered by RecordedAlerts, so the test
 * can tell whether a question was asked as well as what came of the answer.
 */
#include "foundation/files/paths.h"

#include <gmock/gmock.h>

#include "foundation/files/file_types.h"
#include "foundation/files/volumes.h"
#include "foundation/testing/recorded_alerts.h"
#include "testing/temporary_folder.h"

namespace {

TEST(PathsTest, AFileIsKnownByItselfNotByItsName) {
  const TemporaryFolder folder;
  PutFile(folder / "a.jpg", {});
  PutFile(folder / "A.jpg", {});
  std::filesystem::create_symlink("a.jpg", folder / "link");

  EXPECT_TRUE(SameFileLocation(folder / "a.jpg", folder / "link"));
  // Needs a file system that tells upper from lower case; otherwise both names would be one file.
  EXPECT_FALSE(SameFileLocation(folder / "a.jpg", folder / "A.jpg"));
  EXPECT_TRUE(SameFileLocation(folder / "gone", folder / "./gone"));
  EXPECT_FALSE(SameFileLocation(folder / "gone", folder / "Gone"));
}

TEST(PathsTest, ShortensLongPathsWithoutCuttingACharacter) {
  // The first path has exactly 30 characters and stays whole. The third has a single slash, so
  // only its end can go. In the fourth, "/.../" and 25 letters of two bytes each make up the 30
  // characters kept, where a count of bytes would cut too early.
  const std::pair<const char*, const char*> cases[] = {
      {"/home/ann/Pictures/a:b\\c12.jpg", "/home/ann/Pictures/a:b\\c12.jpg"},
      {"/home/ann/Pictures/Summer/beach.jpg", "/.../beach.jpg"},
      {"/a-photo-with-a-very-long-name-indeed.jpg", "/a-photo-with-a-very-long-name..."},
      {"/home/ann/Pictures/ééééééééééééééééééééééééé.jpg", "/.../ééééééééééééééééééééééééé..."},
      {"/old/caf\xE9.jpg", "/old/café.jpg"},
  };
  for (const auto& [path, shown] : cases) EXPECT_EQ(ShortenPathForMenu(path), shown);
}

TEST(PathsTest, AsksBeforeReplacingOnlyWhatExists) {
  const TemporaryFolder folder;
  RecordedAlerts alerts;
  // Not the first button, so a question that is asked ends in a refusal.
  alerts.answer = 2;
  EXPECT_TRUE(ConfirmReplaceFile(folder / "a.jpg"));
  PutFile(folder / "a.jpg", {});
  EXPECT_FALSE(ConfirmReplaceFile(folder / "a.jpg"));
  // One alert for two calls: the first found no file and did not ask.
  EXPECT_EQ(alerts.shown.size(), 1u);
}

TEST(FileTypesTest, FollowFromTheName) {
  const std::pair<const char*, const char*> extensions[] = {
      {"a.bc", "BC"}, {"photo.jpeg", "JPE"}, {"dot.", ""}, {"v1.2 final", ""}, {"/my.album/plain", ""}};
  for (const auto& [name, text] : extensions) EXPECT_EQ(ExtensionCode::OfFileName(name).Text(), text) << name;
}

TEST(FileTypesTest, PlatesAreNamedAfterTheirInks) {
  // Counted from 0, plate 3 is the last ink, K, and plate 4 is the first to get a number, its
  // place counted from 1. The dot in the folder's name starts no extension.
  EXPECT_EQ(MakePlateFileName("/my.album/a.b.eps", 3), "/my.album/a.b.K");
  EXPECT_EQ(MakePlateFileName("/my.album/plain", 4), "/my.album/plain.5");
}

TEST(VolumesTest, ThereIsTheRootAndAPlaceForScratchFiles) {
  EXPECT_EQ(ListVolumes().at(0).mountPoint, "/");
  EXPECT_TRUE(IsWritable(GetScratchFolder()));
  EXPECT_EQ(GetScratchFolderOn("/no/such/volume"), std::nullopt);
}

}  // namespace
