/*
 * Runs real saves in temporary folders and on small volumes, and judges them by what is on the
 * disk afterwards: the bytes of the target, and the listing of its folder, where a forgotten
 * interim file would show. Most tests go through Save, which opens a TFileReplacement, writes kNew
 * through a TByteWriter and commits. Failures are provoked with modes, links, full volumes, a
 * hidden /proc and kills at one system call after another. Tests that need a mount, tracing or the
 * superuser skip themselves where the machine refuses.
 */
#include "foundation/files/file_replacement.h"

#include <gmock/gmock.h>
#include <linux/magic.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <set>

#include "codes/foundation/files.h"
#include "core/scope_guard.h"
#include "foundation/files/paths.h"
#include "foundation/files/volumes.h"
#include "foundation/streams/byte_writer.h"
#include "foundation/testing/hostile_disk.h"
#include "testing/expect_failure.h"
#include "testing/temporary_folder.h"

namespace {

namespace fs = std::filesystem;
using testing::AnyOf;
using testing::ElementsAre;

// The sizes matter on a volume of 128 KiB, which is 131,072 bytes: the old content fits, the new
// one can't.
const std::vector<uint8_t> kOld(10'000, 'o');
const std::vector<uint8_t> kNew(300'000, 'n');

// In small pieces, as a format would.
void Save(const fs::path& path) {
  TFileReplacement replacement(path);
  TByteWriter writer(replacement.File());
  for (const uint8_t byte : kNew) writer.WriteByte(byte);
  // Commit knows nothing of the writer, so the writer has to hand over its last bytes first.
  writer.Flush();
  replacement.Commit();
}

class FileReplacementTest : public testing::Test {
protected:
  FileReplacementTest() { PutFile(photo, kOld); }

  void ExpectNothingChanged() const {
    // The bytes alone would not do: an interim file left beside the photo shows only in the
    // listing.
    EXPECT_EQ(BytesOfFile(photo), kOld);
    EXPECT_THAT(ListFolder(folder.Path()), ElementsAre(photo));
  }

  // Has to stay above photo, whose initializer uses it, since members are initialized in the order
  // of their declaration.
  const TemporaryFolder folder;
  const fs::path photo = folder / "photo.jpg";
};

TEST_F(FileReplacementTest, KeepsLinksPermissionsAndTags) {
  fs::permissions(photo, fs::perms(0640));
  // Not every file system takes such tags. Where this one doesn't, getxattr fails below as well,
  // and both sides of that comparison are false.
  const bool tagged = setxattr(photo.c_str(), "user.xdg.tags", "beach", 5, 0) == 0;
  fs::create_directory(folder / "album");
  // A relative link counts from the folder it lies in, not from the working folder. The chain goes
  // from far by an absolute path to album/near, and from there to album/../photo.jpg.
  fs::create_symlink("../photo.jpg", folder / "album/near");
  fs::create_symlink(folder / "album/near", folder / "far");

  Save(folder / "far");

  EXPECT_EQ(BytesOfFile(photo), kNew);
  EXPECT_TRUE(fs::is_symlink(folder / "far") && fs::is_symlink(folder / "album/near"));
  EXPECT_EQ(fs::status(photo).permissions(), fs::perms(0640));
  EXPECT_EQ(getxattr(photo.c_str(), "user.xdg.tags", nullptr, 0) == 5, tagged);
  EXPECT_THAT(ListFolder(folder.Path()), ElementsAre(folder / "album", folder / "far", photo));
}

TEST_F(FileReplacementTest, ANewFileGetsTheUsualPermissionsUnderAnyName) {
  // 255 bytes are the most a name may have on the usual Linux file systems. The interim name is
  // not built from the target's, so it stays short: at most 4 + 10 + 4 characters.
  const fs::path longest = folder / std::string(255, 'n');
  Save(longest);
  EXPECT_EQ(BytesOfFile(longest), kNew);
  // Compared with a file made in the ordinary way, not with a fixed mode, because the umask
  // decides.
  EXPECT_EQ(fs::status(longest).permissions(), fs::status(photo).permissions());
}

TEST_F(FileReplacementTest, WithoutCommitNothingChanges) {
  // The temporary is destroyed at the end of this statement. That closes a nameless file, which is
  // then gone, or unlinks the interim name.
  TFileReplacement(photo).File().WriteData(0, kNew);
  ExpectNothingChanged();
}

TEST_F(FileReplacementTest, ClearsTheFolderOfWhatEarlierKillsLeft) {
  const fs::path old = folder / "~KQT1.tmp", beingWritten = folder / "~KQT2.tmp",
                 notOurs = folder / "notes.tmp";
  for (const fs::path& file : {old, beingWritten, notOurs}) PutFile(file, kOld);
  // The limit is 24 hours. The first file is past it and has the interim prefix and extension, so
  // it goes; notes.tmp is just as old but lacks the prefix, and ~KQT2.tmp is too young.
  for (const fs::path& file : {old, notOurs})
    fs::last_write_time(file, fs::last_write_time(beingWritten) - std::chrono::hours(25));
  Save(photo);
  EXPECT_THAT(ListFolder(folder.Path()), testing::UnorderedElementsAre(notOurs, photo, beingWritten));
}

TEST_F(FileReplacementTest, RefusesWhatIsNoFileToReplace) {
  ASSERT_EQ(mkfifo((folder / "pipe").c_str(), 0600), 0);
  fs::create_symlink("circle", folder / "circle");
  const std::pair<fs::path, FailureCode> cases[] = {
      {folder.Path(), kErrBadFileName},
      {folder / "pipe", kErrBadFileName},
      {folder / std::string(256, 'n'), kErrBadFileName},
      {folder / "circle", kErrFileNotFound},
      {folder / "missing/photo.jpg", kErrFileNotFound},
      {"", kErrFileNotFound},
  };
  // Reading and replacing must agree on the code, though they get there differently. For the
  // missing folder, the replacement passes its first stat, since ENOENT may just mean a new file,
  // and fails only when it opens one in that folder.
  for (const auto& [path, code] : cases) {
    EXPECT_EQ(FailureCodeOf([&path = path] { Save(path); }), code) << path;
    EXPECT_EQ(FailureCodeOf([&path = path] { TDiskFile file(path); }), code) << path;
  }
}

TEST_F(FileReplacementTest, RefusesALinkThatSomebodyElseLaidInASharedFolder) {
  int isProtected = 0;
  // If this can't be read, isProtected stays 0 and the test is skipped.
  std::ifstream("/proc/sys/fs/protected_symlinks") >> isProtected;
  if (isProtected == 0 || geteuid() != 0)
    GTEST_SKIP() << "this system follows such links, or we can't lay one";
  const fs::path shared = folder / "shared";
  fs::create_directory(shared);
  fs::permissions(shared, fs::perms(01777));
  // Must be neither the one who follows the link nor the owner of the shared folder, or the kernel
  // would let the link pass.
  const uid_t somebody = 12345;
  // One link leads to a file that exists, the other to none. Reading a link is not subject to the
  // kernel's rule, so only the stat before FollowLinks can refuse them.
  for (const char* name : {"photo.jpg", "new.jpg"}) {
    fs::create_symlink(folder / name, shared / name);
    ASSERT_EQ(lchown((shared / name).c_str(), somebody, somebody), 0);
    EXPECT_EQ(FailureCodeOf([&] { Save(shared / name); }), kErrNoPermission) << name;
  }
  EXPECT_EQ(BytesOfFile(photo), kOld);
  EXPECT_FALSE(fs::exists(folder / "new.jpg"));
}

TEST_F(FileReplacementTest, RefusesAWriteProtectedFileAndNamesIt) {
  // The superuser could write even so; the refusal comes from the mode bits, which the constructor
  // looks at itself.
  fs::permissions(photo, fs::perms(0444));
  const auto failure = Protect([&] { Save(photo); });
  ASSERT_TRUE(failure);
  EXPECT_EQ(failure->code, kErrFileLocked);
  EXPECT_EQ(failure->detail, "photo.jpg");
  ExpectNothingChanged();
}

TEST_F(FileReplacementTest, AFolderWithoutWriteAccessLeavesTheOldFileWhole) {
  // Folder modes don't hold back the superuser.
  const WithoutPrivileges ordinaryUser;
  TFileReplacement begunInTime(photo);
  fs::permissions(folder.Path(), fs::perms(0555));

  EXPECT_EQ(FailureCodeOf([&] { Save(photo); }), kErrNoPermission);
  EXPECT_EQ(FailureCodeOf([&] { begunInTime.Commit(); }), kErrNoPermission);

  // Opened again before begunInTime is destroyed, which may still have an interim name to unlink.
  fs::permissions(folder.Path(), fs::perms(0700));
  EXPECT_EQ(BytesOfFile(photo), kOld);
}

TEST_F(FileReplacementTest, AFolderThatGoesAwayMeanwhileIsAFailure) {
  fs::create_directory(folder / "album");
  TFileReplacement replacement(folder / "album/new.jpg");
  replacement.File().WriteData(0, kNew);
  fs::remove_all(folder / "album");
  EXPECT_EQ(FailureCodeOf([&] { replacement.Commit(); }), kErrFileNotFound);
  ExpectNothingChanged();
}

TEST_F(FileReplacementTest, AKillAtAnyMomentLeavesOneWholeFile) {
  std::set<std::vector<uint8_t>> survivors;
  ChildFate fate = ChildFate::kKilled;
  for (int call = 0; fate == ChildFate::kKilled; ++call) {
    // Put back in each round, as a kill after the rename leaves the new content.
    PutFile(photo, kOld);
    fate = KillAtSystemCall(call, [&] { Save(photo); });
    if (fate == ChildFate::kCannotBeTraced) GTEST_SKIP() << "this machine lets us trace no child";
    ASSERT_THAT(BytesOfFile(photo), AnyOf(kOld, kNew)) << "killed at call " << call;
    if (fate == ChildFate::kKilled) survivors.insert(BytesOfFile(photo));
  }
  EXPECT_EQ(fate, ChildFate::kFinished);
  EXPECT_EQ(survivors.size(), 2u) << "kills came before and after the rename";
}

TEST(SmallVolumeTest, AKillLeavesNoLitterButInTheOneMomentBeforeTheRename) {
  const SmallVolume volume(16 << 20);  // unlike some temporary folders, it has files without names
  if (!volume.Refusal().empty()) GTEST_SKIP() << volume.Refusal();
  PutFile(volume / "photo.jpg", kOld);
  // The photo is not put back and litter is too young to be cleared, so it adds up over all
  // rounds. More than one interim file would mean more than one moment that leaves some.
  int call = 0;
  while (KillAtSystemCall(call, [&] { Save(volume / "photo.jpg"); }) == ChildFate::kKilled) ++call;
  if (call == 0) GTEST_SKIP() << "this machine lets us trace no child";
  EXPECT_LE(ListFolder(volume.Path()).size(), 2u);
}

TEST(SmallVolumeTest, AFullDiskLeavesTheOldFileWholeAndGivesTheRoomBack) {
  const SmallVolume volume(128 * 1024);
  if (!volume.Refusal().empty()) GTEST_SKIP() << volume.Refusal();
  const fs::path photo = volume / "photo.jpg";
  PutFile(photo, kOld);
  // Measured with the old file in place, so that any block a failed save kept would show.
  const int64_t room = GetDiskSpace(photo).value().freeBytes;

  EXPECT_EQ(FailureCodeOf([&] { Save(photo); }), kErrDiskFull);
  EXPECT_EQ(FailureCodeOf([&] { ReplaceFileContents(photo, kNew); }), kErrDiskFull);

  EXPECT_EQ(BytesOfFile(photo), kOld);
  EXPECT_THAT(ListFolder(volume.Path()), ElementsAre(photo));
  EXPECT_EQ(GetDiskSpace(photo).value().freeBytes, room);
}

// As on a memory card. Hiding /proc has the same effect.
TEST(SmallVolumeTest, WhereEveryFileNeedsANameTheInterimOneIsRemoved) {
  const SmallVolume volume(128 * 1024);
  if (!volume.Refusal().empty()) GTEST_SKIP() << volume.Refusal();
  // An empty /proc has no self/fd, so OpenNewFile takes the branch with an interim name.
  ASSERT_EQ(mount("empty", "/proc", "tmpfs", 0, nullptr), 0);
  const ScopeExit showAgain([] { umount("/proc"); });
  const fs::path photo = volume / "photo.jpg";

  TFileReplacement first(photo);
  // That name is visible from the start; a nameless file would leave the list empty.
  EXPECT_EQ(ListFolder(volume.Path()).size(), 1u);
  first.File().WriteData(0, kOld);
  first.Commit();
  EXPECT_EQ(FailureCodeOf([&] { Save(photo); }), kErrDiskFull);

  EXPECT_EQ(BytesOfFile(photo), kOld);
  EXPECT_THAT(ListFolder(volume.Path()), ElementsAre(photo));
}

TEST(SmallVolumeTest, ScratchFilesGoIntoMemoryOnlyWhereNoDiskTakesThem) {
  const SmallVolume volume(16 << 20);
  if (!volume.Refusal().empty()) GTEST_SKIP() << volume.Refusal();
  // Copied, because setenv may invalidate what getenv points to.
  const std::string usual = std::getenv("TMPDIR") ? std::getenv("TMPDIR") : "";
  const ScopeExit restore([&] { usual.empty() ? unsetenv("TMPDIR") : setenv("TMPDIR", usual.c_str(), 1); });
  setenv("TMPDIR", volume.Path().c_str(), 1);

  const std::vector<fs::path> folders = ListScratchFolders();
  const auto inMemory = std::ranges::find(folders, volume.Path());
  ASSERT_NE(inMemory, folders.end());
  // Starts at the volume itself, so nothing after the first folder in memory may be on a disk.
  EXPECT_TRUE(std::all_of(inMemory, folders.end(), [](const fs::path& folder) {
    struct statfs system;
    return statfs(folder.c_str(), &system) == 0 && system.f_type == TMPFS_MAGIC;
  }));
}

TEST(SmallVolumeTest, AScratchFileHasNoNameAndKeepsTheRoomItWasGiven) {
  const SmallVolume volume(128 * 1024);
  if (!volume.Refusal().empty()) GTEST_SKIP() << volume.Refusal();
  TDiskFile scratch = TDiskFile::NewScratchFile(GetScratchFolderOn(volume.Path()).value());
  EXPECT_THAT(ListFolder(volume.Path()), ElementsAre());

  scratch.SetDataLength(64 * 1024);
  volume.Fill();
  EXPECT_EQ(FailureCodeOf([&] { scratch.SetDataLength(128 * 1024); }), kErrDiskFull);
  EXPECT_EQ(scratch.GetDataSize(), 64 * 1024);

  std::vector<uint8_t> readBack(kOld.size());
  // Ends at 60,000, within the 65,536 bytes reserved before the volume was filled, so it succeeds
  // on a full disk. The read from 60,000 would end at 70,000 and fails.
  scratch.WriteData(50'000, kOld);
  scratch.ReadData(50'000, readBack);
  EXPECT_EQ(readBack, kOld);
  EXPECT_EQ(FailureCodeOf([&] { scratch.ReadData(60'000, readBack); }), kErrEndOfFile);
}

}  // namespace
