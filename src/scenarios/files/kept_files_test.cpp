// What the program itself keeps for people, on disks that really go wrong. The formats and the preferences
// have tests of their own.

#include <climits>

#include "app/testing/editor_fixture.h"
#include "foundation/failure_report.h"
#include "foundation/preferences/preferences.h"
#include "foundation/settings/settings.h"
#include "foundation/settings/user_folders.h"
#include "foundation/testing/folder_contents.h"
#include "foundation/testing/hostile_disk.h"
#include "foundation/testing/recorded_alerts.h"
#include "print/job/pdf_devices.h"
#include "product/galleries/desktop_output.h"
#include "product/galleries/photo_gallery.h"
#include "product/hold/hold_folder.h"
#include "shell/preferences_record.h"

namespace {

// Runs each save of the program's own files under a disk or process that fails midway, and
// compares the whole home folder before and after. A KeptFile pairs one such save with the number
// of alerts it may raise. The first test kills a child process at every system call in turn and
// accepts old or new files, nothing between. The second limits the file size within the running
// program and accepts only the old ones.
struct KeptFile {
  std::string name;
  std::function<void()> save;
  size_t alertsOfFullDisk = 1;  // none for what also lasts in memory, as long as the program runs
};

void PrintToFile(const std::filesystem::path& file, LongPoint paper) {
  const PrinterPage page = PrinterPage::For({.size = paper}, {72, 72}, PageOrientation::kPortrait);
  const auto device = NewFileDevice(file, page);
  device->BeginPage();
  device->EndPage();
  device->EndJob();
}

// These need no running program.
std::vector<KeptFile> PutSmallKeptFiles(const std::filesystem::path& home) {
  // Everything is saved once here, so that the saves returned below have something old to replace.
  const std::vector<ThumbEntry> photos = {{home / "a.jpg", "A"}, {home / "b.jpg", "B"}};
  UserGalleries().AddPhotos("Summer", photos);
  PrintToFile(home / "print.pdf", {300, 400});
  WriteAppSettingString("Mark", "old");
  return {
      {"settings", [] { WriteAppSettingString("Mark", "new"); }, 0},
      {"a gallery",
       [=] {
         UserGalleries().AddPhotos("Summer", std::vector<ThumbEntry>{{home, "C"}});
       }},
      {"a photo leaves a gallery", [=] { UserGalleries().DeletePhoto("Summer", home / "a.jpg"); }},
      {"a print",
       [=] {
         // The paper is turned on its side, so the new print differs from the old one.
         PrintToFile(home / "print.pdf", {400, 300});
       }},
  };
}

// No program runs here, since a child process would lack its threads.
TEST(KeptFilesTest, AKillAtAnyMomentLeavesEachOldOrNew) {
  const PrivateHome home;
  SetUpSettingsFile();
  const std::vector<KeptFile> files = PutSmallKeptFiles(home.Path());
  const FolderContents before = ContentsOfFolder(home.Path());
  for (const KeptFile& file : files) {
    SCOPED_TRACE(file.name);
    // A call number that is never reached lets the save finish, which yields the folder as it
    // should look when new. The child's memory is its own, so the parent still holds the old
    // values.
    const ChildFate whole = KillAtSystemCall(INT_MAX, file.save);
    if (whole == ChildFate::kCannotBeTraced) GTEST_SKIP() << "this machine lets us trace no child";
    ASSERT_EQ(whole, ChildFate::kFinished);
    const FolderContents after = ContentsOfFolder(home.Path());
    // If the save changed nothing, old and new would be the same and the loop below would prove
    // nothing.
    EXPECT_TRUE(before != after);

    ChildFate fate = ChildFate::kKilled;
    // The kill moves one system call further each round, until the child gets through to its end
    // unharmed.
    for (int call = 0; fate == ChildFate::kKilled; ++call) {
      // The round before may have got as far as the new file, so each one starts from the old
      // folder.
      PutFolderContents(home.Path(), before);
      fate = KillAtSystemCall(call, file.save);
      ASSERT_TRUE(IsEachFileOldOrNew(ContentsOfFolder(home.Path()), before, after)) << "at call " << call;
    }
    EXPECT_EQ(fate, ChildFate::kFinished);
    PutFolderContents(home.Path(), before);
  }
}

class KeptFilesOfTheProgram : public EditorFixture {};

TEST_F(KeptFilesOfTheProgram, AFullDiskChangesNoneAndIsOneAlert) {
  OpenPhoto({"rg", "bk"}, 20);
  std::vector<KeptFile> files = PutSmallKeptFiles(home.Path());
  const auto savePreferences = [] {
    ApplyPreferences({.hintsHidden = true});
    SavePreferencesFile();
  };
  const std::filesystem::path background = UserDataFolder() / "Desktop.bmp";
  files.push_back({"preferences", savePreferences, 0});
  files.push_back({"a photo of a gallery", [] { SaveIntoBrowserPhotoFolder(Photo(), "Summer"); }});
  files.push_back({"the tray", [] { WriteHeldCopy(Photo(), "Beach"); }});
  files.push_back({"the desktop's background", [=] { SaveDocumentAsBMP(Photo(), background); }});
  // Writes out what is still pending, so that it cannot turn up later as a difference.
  program->SaveState();

  const FolderContents before = ContentsOfFolder(home.Path());
  for (const KeptFile& file : files) {
    SCOPED_TRACE(file.name);
    // With 0 bytes a write fails at once, with 20 it breaks off in the middle.
    for (const int room : {0, 20}) {
      const RecordedAlerts alerts;
      {
        // The limit holds for this block alone and is lifted before the folder is read.
        const FileSizeLimit limit(room);
        ReportFailures(file.save);
      }
      EXPECT_EQ(alerts.shown.size(), file.alertsOfFullDisk) << room << " bytes";
      EXPECT_TRUE(ContentsOfFolder(home.Path()) == before) << room << " bytes";
    }
  }
}

}  // namespace
