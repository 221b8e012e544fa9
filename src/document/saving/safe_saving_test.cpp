// The whole save sequence, on disks that really go wrong.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "codes/foundation/files.h"
#include "core/scope_guard.h"
#include "document/testing/plain_format.h"
#include "document/testing/test_documents.h"
#include "foundation/files/paths.h"
#include "foundation/testing/hostile_disk.h"
#include "framework/features/features.h"
#include "testing/expect_failure.h"

namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;

constexpr LongPoint kSavedSize = {100, 150};
// The volume must hold the old photo but not a second one beside it, or the save in
// TheDiskFillsUpHalfWay would succeed. Twice this has room for both.
constexpr int64_t kRoomForOnePhoto = 64 * 1024;
constexpr uint32_t kOldSeed = 10;
constexpr uint32_t kNewSeed = 20;

// The repaint gives the document an unsaved change and a command to undo, and
// ExpectEverySaveToFail checks that both outlive a failed save.
std::unique_ptr<TImageDocument> OpenAndChange(const fs::path& path, const TPlainFormat& format = {}) {
  auto document = ReadPlainPhoto(path, format);
  PerformRepaint(*document, kNewSeed);
  return document;
}

// Stands in for the user: the dialog hook answers with `path` and keeps the proposed format, while
// the other choices take their defaults.
void SaveAs(TImageDocument& document, const fs::path& path, SaveKind kind = SaveKind::kSaveAs) {
  const auto choose = [&](const TImageDocument&, SaveKind, const SaveChoice& proposal) {
    return SaveChoice{path, proposal.format};
  };
  GetFeatures().Shared<SaveHooks>().askSaveDocument = choose;
  document.SaveDocument(kind);
}

// Each way to save over `photo` must fail with `code`, name it, and leave everything as it was.
void ExpectEverySaveToFail(const fs::path& photo, FailureCode code, const TPlainFormat& format = {}) {
  const auto document = OpenAndChange(photo, format);
  // One document goes through all three kinds, so each failure must also leave it fit for the next
  // attempt.
  for (const SaveKind kind : {SaveKind::kSave, SaveKind::kSaveAs, SaveKind::kCopy}) {
    const auto failure = Protect([&] { SaveAs(*document, photo, kind); });
    ASSERT_TRUE(failure);
    EXPECT_EQ(failure->code, code);
    EXPECT_EQ(failure->message, SaveOperationOf(kind));
    EXPECT_EQ(failure->detail, "photo.pln");
    // Read back with a default format, so that a `whileWriting` that raises a failure plays no
    // part in the check.
    EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(photo), kOldSeed));
    // The photo must be alone in its folder, which shows that a failed save leaves no partly
    // written file behind.
    EXPECT_THAT(ListFolder(photo.parent_path()), ElementsAre(photo));
    EXPECT_TRUE(document->NeedsSaving());
    EXPECT_NE(document->GetLastCommand(), nullptr) << "Undo is still there";
  }
}

// `folder` is declared before `photo`, whose path is made from it. Both exist by the time the
// constructor's body writes the old photo.
class SafeSavingTest : public testing::Test {
protected:
  SafeSavingTest() { PutPlainPhoto(photo, kSavedSize, kOldSeed); }

  TemporaryFolder folder;
  const fs::path photo = folder / "photo.pln";
};

TEST(SafeSavingOnASmallVolumeTest, TheDiskFillsUpHalfWay) {
  const SmallVolume volume(kRoomForOnePhoto);
  // Where no small volume can be had, the test is skipped with the reason instead of failing.
  if (!volume.Refusal().empty()) GTEST_SKIP() << volume.Refusal();
  PutPlainPhoto(volume / "photo.pln", kSavedSize, kOldSeed);
  ExpectEverySaveToFail(volume / "photo.pln", kErrDiskFull);
}

// A rename cannot cross volumes, so a new file has to be complete on the target's own volume
// before it can take the old one's place.
TEST(SafeSavingOnASmallVolumeTest, ATargetOnAnotherVolumeIsReplacedAlsoThroughALink) {
  const SmallVolume volume(2 * kRoomForOnePhoto);
  if (!volume.Refusal().empty()) GTEST_SKIP() << volume.Refusal();
  const TemporaryFolder home;
  PutPlainPhoto(home / "photo.pln", kSavedSize, kOldSeed);
  PutPlainPhoto(volume / "far.pln", kSavedSize, kOldSeed);
  fs::create_symlink(volume / "far.pln", home / "link.pln");

  const auto document = OpenAndChange(home / "photo.pln");
  SaveAs(*document, volume / "far.pln");
  EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(volume / "far.pln"), kNewSeed));
  EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(home / "photo.pln"), kOldSeed));

  PerformRepaint(*document, 30);
  // The link lies in `home` but its target on the volume. Were the link itself replaced, far.pln
  // would still show kNewSeed.
  SaveAs(*document, home / "link.pln");
  EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(volume / "far.pln"), 30));

  // The plain Save goes to the file of the last Save As, through the link to the volume that is
  // now full. Seed 30 must survive there.
  volume.Fill();
  PerformRepaint(*document, 40);
  EXPECT_EQ(FailureCodeOf([&] { document->SaveDocument(SaveKind::kSave); }), kErrDiskFull);
  EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(home / "link.pln"), 30));
}

TEST_F(SafeSavingTest, TheFolderMayNotBeWritten) {
  // Permission bits do not stop a superuser, so the test gives up such privileges first. Locals
  // end in reverse order: the folder becomes writable again before the privileges return and
  // before the fixture removes it.
  const WithoutPrivileges ordinaryUser;
  fs::permissions(folder.Path(), fs::perms::owner_read | fs::perms::owner_exec);
  const ScopeExit allowAgain([&] { fs::permissions(folder.Path(), fs::perms::owner_all); });
  ExpectEverySaveToFail(photo, kErrNoPermission);
}

// Replacing a file by a rename needs permission for the folder only, so the save has to heed the
// file's own read-only state to fail here.
TEST_F(SafeSavingTest, TheFileIsReadOnly) {
  fs::permissions(photo, fs::perms::owner_read);
  ExpectEverySaveToFail(photo, kErrFileLocked);
}

// The failure is raised from within the writing, once as a real error and once as the silent one
// that a cancel gives.
TEST_F(SafeSavingTest, TheFormatFailsOrIsCancelledHalfWay) {
  for (const FailureCode code : {kErrOutOfMemory, kErrSilent}) {
    TPlainFormat format;
    format.whileWriting = [code] { RaiseFailure(code); };
    ExpectEverySaveToFail(photo, code, format);
  }
}

TEST_F(SafeSavingTest, ALinkStaysAndThePhotoKeepsItsPermissions) {
  // A newly created file gets its permissions from the process's defaults, so these have to be
  // carried over to the file that replaces the photo.
  constexpr fs::perms kPermissions = fs::perms::owner_read | fs::perms::owner_write | fs::perms::group_read;
  fs::permissions(photo, kPermissions);
  fs::create_symlink("photo.pln", folder / "link.pln");

  const auto document = OpenAndChange(folder / "link.pln");
  document->SaveDocument(SaveKind::kSave);

  EXPECT_TRUE(fs::is_symlink(folder / "link.pln"));
  EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(photo), kNewSeed));
  EXPECT_EQ(fs::status(photo).permissions(), kPermissions);
  EXPECT_TRUE(document->IsForFile(photo));
}

// Kills a child at system call 0, then 1, and so on, until the save finishes before the chosen
// call is reached. Whole files are compared, so the format must write the same bytes for the same
// pixels.
TEST_F(SafeSavingTest, AKillAtAnyMomentLeavesTheOldPhotoOrTheNewOne) {
  const std::vector<uint8_t> oldBytes = BytesOfFile(photo);
  PutPlainPhoto(folder / "expected.pln", kSavedSize, kNewSeed);
  const std::vector<uint8_t> newBytes = BytesOfFile(folder / "expected.pln");

  std::set<std::vector<uint8_t>> survivors;
  ChildFate fate = ChildFate::kKilled;
  for (int call = 0; fate == ChildFate::kKilled; ++call) {
    // An earlier child may have replaced the photo already, so each round starts again from the
    // old bytes.
    PutFile(photo, oldBytes);
    const auto document = OpenAndChange(photo);
    fate = KillAtSystemCall(call, [&] { document->SaveDocument(SaveKind::kSave); });
    if (fate == ChildFate::kCannotBeTraced) GTEST_SKIP() << "this machine lets us trace no child";
    const std::vector<uint8_t> bytes = BytesOfFile(photo);
    ASSERT_TRUE(bytes == oldBytes || bytes == newBytes) << "killed at call " << call;
    // The run that finishes is left out, because it would add the new bytes even if no kill had
    // come after the replacement.
    if (fate == ChildFate::kKilled) survivors.insert(bytes);
  }
  EXPECT_EQ(fate, ChildFate::kFinished);
  EXPECT_EQ(survivors.size(), 2u) << "kills came before and after the rename";
}

TEST_F(SafeSavingTest, OfTwoSavesAtOnceTheLaterOneWinsWhole) {
  const auto other = ReadPlainPhoto(photo);
  PerformRepaint(*other, 30);
  TPlainFormat interrupted;
  // The other document's whole save happens while the first is still writing. The photo on disk
  // must stay the old one until then, and show seed 30 right after.
  interrupted.whileWriting = [&] {
    EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(photo), kOldSeed));
    other->SaveDocument(SaveKind::kSave);
    EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(photo), 30));
  };

  OpenAndChange(photo, interrupted)->SaveDocument(SaveKind::kSave);

  // Its own save succeeded, but the file has since been replaced by the first document's photo and
  // no longer holds its seed 30.
  EXPECT_TRUE(other->NeedsSaving());
  EXPECT_TRUE(ShowsNoise(*ReadPlainPhoto(photo), kNewSeed));
  EXPECT_THAT(ListFolder(folder.Path()), ElementsAre(photo));
}

}  // namespace
