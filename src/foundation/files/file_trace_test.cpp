/*
 * Takes a trace of a file, lets something happen to the file or its disk, and compares the verdict
 * of Look.
 */
#include "foundation/files/file_trace.h"

#include <gtest/gtest.h>

#include <functional>
#include <optional>

#include "foundation/testing/hostile_disk.h"

namespace {

namespace fs = std::filesystem;

TEST(FileTraceTest, TellsWhatOthersHaveDoneToAFile) {
  const struct {
    const char* deed;
    FileFate fate;
    std::function<void(const fs::path&)> perform;
  } cases[] = {
      {"nothing", FileFate::kAsLeft, [](const fs::path&) {}},
      {"written with the same size and date", FileFate::kChanged,
       [](const fs::path& file) {
         // With size and date as before, the time of change still gives the writing away: setting
         // the date back renews it.
         const fs::file_time_type date = fs::last_write_time(file);
         PutFile(file, std::vector<uint8_t>{2, 2});
         fs::last_write_time(file, date);
       }},
      {"deleted", FileFate::kDeleted, [](const fs::path& file) { fs::remove(file); }},
      {"deleted with its folder", FileFate::kDeleted,
       [](const fs::path& file) { fs::remove_all(file.parent_path()); }},
  };
  for (const auto& [deed, fate, perform] : cases) {
    SCOPED_TRACE(deed);
    const TemporaryFolder home;
    // A folder that can go along with the file. LookAt then climbs to home, finds the same disk as
    // before and so calls the file deleted.
    fs::create_directory(home / "trip");
    const fs::path file = home / "trip" / "photo";
    PutFile(file, std::vector<uint8_t>{1, 1});
    const FileTrace trace(file);
    perform(file);
    EXPECT_EQ(trace.Look(), fate);
  }
}

TEST(FileTraceOnASmallVolumeTest, AFileOnADiskThatWasPulledOutIsNotDeleted) {
  std::optional<SmallVolume> stick(4096);
  if (!stick->Refusal().empty()) GTEST_SKIP() << stick->Refusal();
  PutFile(*stick / "photo", std::vector<uint8_t>{1, 1});
  const FileTrace trace(*stick / "photo");
  // Whatever folder LookAt still finds now lies on another disk, which turns a missing file into a
  // missing disk.
  stick.reset();
  EXPECT_EQ(trace.Look(), FileFate::kDiskIsGone);
}

}  // namespace
