// Real photos, saved by real processes, on disks that really go wrong.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <future>
#include <set>

#include "codes/foundation/files.h"
#include "core/scope_guard.h"
#include "formats/formats.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/paths.h"
#include "foundation/testing/hostile_disk.h"
#include "jpeg/testing/reference_tools.h"
#include "testing/expect_failure.h"

namespace {

namespace fs = std::filesystem;
using Bytes = std::vector<uint8_t>;
using testing::ElementsAre;

// Runs the converter as a process of its own. The paths are quoted because the photo's name has a
// space, a line break and a star in it.
ToolResult Convert(const fs::path& source, const fs::path& target, int quality = 8) {
  return RunTool(Quoted(CONVERT_PHOTO) + " " + Quoted(source) + " " + Quoted(target) + " " +
                 std::to_string(quality));
}

class JpegSaving : public testing::Test {
protected:
  JpegSaving() {
    RegisterFileFormats();
    PutFile(photo, old);
  }

  // The bytes a save at this quality should give. It goes to another folder, so that photo keeps
  // its old bytes; the tests compare whole files and so count on equal input giving equal output.
  Bytes SavedAt(int quality) {
    const TemporaryFolder elsewhere;
    EXPECT_EQ(Convert(photo, elsewhere / "new.jpg", quality).exitCode, 0);
    return BytesOfFile(elsewhere / "new.jpg");
  }

  TemporaryFolder folder;
  const fs::path photo = folder / "caf\xE9 \n*.jpg";  // not even UTF-8
  const Bytes old = jpeg::Cjpeg(jpeg::MakePhoto(320, 240), "-quality 90");
};

// A base class and not a member of the fixture, since bases are constructed first and in the order
// listed.
struct AnotherVolume {
  const SmallVolume volume{256 * 1024};
};

// The volume comes first: once there are threads, as from making the photo, only the superuser may mount one.
class JpegSavingElsewhere : public AnotherVolume, public JpegSaving {};

TEST_F(JpegSavingElsewhere, ALinkToAnotherVolumeIsFollowedAndAFullDiskChangesNothing) {
  if (!volume.Refusal().empty()) GTEST_SKIP() << volume.Refusal();
  const fs::path far = volume / "far.jpg", link = folder / "link.jpg";
  PutFile(far, old);
  fs::create_symlink(far, link);

  ASSERT_EQ(Convert(link, link).exitCode, 0);
  EXPECT_TRUE(fs::is_symlink(link));
  // SavedAt converts photo, which holds the same old bytes that far held before the save.
  EXPECT_TRUE(BytesOfFile(far) == SavedAt(8));

  PutFile(far, old);
  volume.Fill();
  // Gives back 8192 bytes, so the save can start but is expected to run out of space before it is
  // done.
  fs::resize_file(volume / "filler", fs::file_size(volume / "filler") - 8192);  // room to begin
  const ToolResult result = Convert(link, link);
  EXPECT_EQ(result.exitCode, 1);
  // The message has to name the path that was asked for, not the one the link leads to.
  EXPECT_THAT(result.output, testing::HasSubstr("link.jpg"));
  EXPECT_TRUE(BytesOfFile(far) == old);
  // Nothing half-written may stay behind on the full volume.
  EXPECT_THAT(ListFolder(volume.Path()), testing::UnorderedElementsAre(far, volume / "filler"));
}

TEST_F(JpegSaving, TheFolderMayNotBeWritten) {
  // The superuser is not bound by folder permissions, so the test would prove nothing with them.
  const WithoutPrivileges ordinaryUser;
  // The photo can still be found and read, but no new file can be made beside it.
  fs::permissions(folder.Path(), fs::perms::owner_read | fs::perms::owner_exec);
  // Without this the temporary folder could not be emptied when the fixture goes.
  const ScopeExit allowAgain([&] { fs::permissions(folder.Path(), fs::perms::owner_all); });
  EXPECT_EQ(FailureCodeOf([&] { OpenPhoto(photo)->SaveDocument(SaveKind::kSave); }), kErrNoPermission);
  EXPECT_TRUE(BytesOfFile(photo) == old);
}

TEST_F(JpegSaving, AKillAtAnyMomentLeavesTheOldPhotoOrTheNewOne) {
  std::set<Bytes> survivors;
  ChildFate fate = ChildFate::kKilled;
  // Each round kills the child one system call later, until a child gets through to its end before
  // its call comes.
  for (int call = 0; fate == ChildFate::kKilled; ++call) {
    // Every round starts from the old photo, or a save that was completed earlier would hide what
    // this kill did.
    PutFile(photo, old);
    fate = KillAtSystemCall(call, [&] { OpenPhoto(photo)->SaveDocument(SaveKind::kSave); });
    if (fate == ChildFate::kCannotBeTraced) GTEST_SKIP() << "this machine lets us trace no child";
    survivors.insert(BytesOfFile(photo));
  }
  ASSERT_EQ(fate, ChildFate::kFinished);
  EXPECT_EQ(jpeg::Djpeg(BytesOfFile(photo)).columns, 320);
  // The last round's file is the new photo. Equality asks for more than no third, torn content:
  // both the old and the new one must have been seen.
  EXPECT_TRUE(survivors == (std::set{old, BytesOfFile(photo)}));
}

TEST_F(JpegSaving, WhileTwoProgramsSaveUnderOneNameTheFileIsAlwaysOneWholePhoto) {
  // The three contents that a reader may meet: the first file and the result of either saver. They
  // are made before the savers start.
  const std::set<Bytes> whole = {old, SavedAt(0), SavedAt(8)};
  const TemporaryFolder shared;
  const fs::path target = shared / "both.jpg";
  PutFile(target, old);

  const auto saveOften = [&](int quality) {
    for (int round = 0; round < 8; ++round) EXPECT_EQ(Convert(photo, target, quality).exitCode, 0);
  };
  // Should the assertion below leave the test early, these futures are destroyed before the shared
  // folder and wait for their threads, so no saver loses its target while running.
  const std::future<void> savers[] = {std::async(std::launch::async, saveOften, 0),
                                      std::async(std::launch::async, saveOften, 8)};
  for (const std::future<void>& saver : savers) {
    // Looks at least once per saver and then about every 100 microseconds, while the 16 saves
    // replace the file.
    do {
      ASSERT_TRUE(whole.contains(BytesOfFile(target)));
    } while (saver.wait_for(std::chrono::microseconds(100)) != std::future_status::ready);
  }
  EXPECT_TRUE(BytesOfFile(target) != old);
  EXPECT_THAT(ListFolder(shared.Path()), ElementsAre(target));
}

}  // namespace
