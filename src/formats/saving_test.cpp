// Every format, on disks that really go wrong.

#include <gmock/gmock.h>

#include <climits>
#include <regex>

#include "document/formats/format_list.h"
#include "document/testing/test_documents.h"
#include "formats/eps/eps_options.h"
#include "formats/formats.h"
#include "foundation/testing/folder_contents.h"
#include "foundation/testing/hostile_disk.h"
#include "foundation/testing/recorded_alerts.h"
#include "testing/expect_failure.h"

namespace {

// One photo, saved in one format over an older one. With plates, that is five files.
class SavingOver {
public:
  SavingOver(const TFileFormat& format, const ChannelLayout& layout)
      : photo_(NewNoiseDocument({60, 40}, 1, layout)), format_(format) {
    // The second save goes over the files of the first, so `after` is what a replacement leaves,
    // not a save into an empty folder.
    before = ContentsAfterSaving();
    PerformRepaint(*photo_, 2);
    after = ContentsAfterSaving();
  }

  void Save() const { photo_->GetFileHandler().SaveTo(file_, format_.CloneFormat(), SaveKind::kCopy); }
  void PutOldFilesBack() const { PutFolderContents(folder_.Path(), before); }
  // Without the time of saving.
  FolderContents Contents() const {
    FolderContents contents = ContentsOfFolder(folder_.Path());
    // Two saves of the same photo would otherwise differ whenever the clock had moved on between
    // them.
    for (auto& [name, text] : contents)
      text = std::regex_replace(text, std::regex("%%CreationDate: [^\r\n]*"), "");
    return contents;
  }

  FolderContents before;
  FolderContents after;

private:
  // In a child process: threads that saving starts here would be missing in those that are killed.
  FolderContents ContentsAfterSaving() const {
    // Saving ends long before this many system calls, so the child runs to its end.
    KillAtSystemCall(INT_MAX, [this] { Save(); });
    return Contents();
  }

  const TemporaryFolder folder_;
  const std::unique_ptr<TImageDocument> photo_;
  const TFileFormat& format_;
  // Built from folder_ and format_, so it has to be declared after both.
  const std::filesystem::path file_ = folder_ / ("photo." + format_.GetExtensions().front().LowerCaseText());
};

class EveryFormat : public testing::Test {
protected:
  EveryFormat() {
    RegisterFileFormats();
    LastEPSOptions() = {.dcs = DCSKind::kColorComposite};
  }

  // With inks if it can, since those may need plates.
  static void ForEach(const std::function<void(SavingOver&)>& check) {
    for (const TFileFormat* format : FormatsForSaving(SaveKind::kCopy)) {
      SCOPED_TRACE(format->GetName());
      constexpr ChannelLayout kInks = {ImageMode::kCMYK, 8, 4};
      const bool takesInks = format->CanSaveDocument(*NewNoiseDocument({1, 1}, 1, kInks), SaveKind::kCopy);
      SavingOver saving(*format, takesInks ? kInks : kRGBLayout);
      // Skipping returns from ForEach, so the formats that follow are not tried either.
      if (saving.before.empty()) GTEST_SKIP() << "this machine lets us trace no child";
      // If both saves gave the same files, no check could tell old from new.
      ASSERT_TRUE(saving.before != saving.after);
      check(saving);
    }
  }

  RecordedAlerts alerts;  // answers that old plates may go
};

TEST_F(EveryFormat, AKillAtAnyMomentLeavesEachFileOldOrNew) {
  ForEach([](SavingOver& saving) {
    ChildFate fate = ChildFate::kKilled;
    // Each round kills the child one system call later, until a round outlasts the save and the
    // child finishes.
    for (int call = 0; fate == ChildFate::kKilled; ++call) {
      // The killed save before may already have replaced some of the files.
      saving.PutOldFilesBack();
      fate = KillAtSystemCall(call, [&] { saving.Save(); });
      ASSERT_TRUE(IsEachFileOldOrNew(saving.Contents(), saving.before, saving.after)) << "at call " << call;
    }
    EXPECT_EQ(fate, ChildFate::kFinished);
    EXPECT_TRUE(saving.Contents() == saving.after);
  });
}

TEST_F(EveryFormat, ADiskThatFillsUpAtAnyPointChangesNothing) {
  ForEach([](SavingOver& saving) {
    // Once is enough, because each failed save below has to leave these files as they are.
    saving.PutOldFilesBack();
    const int64_t largest = LargestFileIn(saving.after);
    // When the largest file has 9000 bytes, the limits are 0, 3000 and 8999. Even the last is one
    // byte short for that file, so every round must fail.
    for (const int64_t room : {int64_t{0}, largest / 3, largest - 1}) {
      const FileSizeLimit limit(room);
      EXPECT_EQ(FailureCodeOf([&] { saving.Save(); }), kErrDiskFull) << room << " bytes";
      EXPECT_TRUE(saving.Contents() == saving.before) << room << " bytes";
    }
  });
}

}  // namespace
