/*
 * Tests the settings together with what is built on them: recent files, the memory budget and the
 * installed folders. The fixture points the process-wide settings at a real file in a temporary
 * folder. Tests fill it with StartWith, call the functions, and check the answers or the text on
 * disk. A further SetUpSettingsFile(file) in a test stands for a restart, since it drops what is
 * in memory and reads the file again.
 */
#include "foundation/settings/settings.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include "codes/foundation/settings.h"
#include "foundation/files/paths.h"
#include "foundation/settings/memory_budget.h"
#include "foundation/settings/recent_files.h"
#include "foundation/settings/user_folders.h"
#include "foundation/testing/hostile_disk.h"
#include "foundation/testing/recorded_alerts.h"
#include "platform/folders.h"
#include "testing/temporary_folder.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

const std::string kHeading = "[Quillamoren Brevanto Edition 1.0]\n";
constexpr int64_t kMegabyte = 1 << 20;

class SettingsTest : public testing::Test {
protected:
  SettingsTest() { SetUpSettingsFile(file); }
  // The settings outlive the fixture, so the empty path detaches them before the folder member is
  // destroyed.
  ~SettingsTest() override { SetUpSettingsFile({}); }

  void StartWith(const std::string& text) {
    PutFile(file, std::vector<uint8_t>(text.begin(), text.end()));
    // Writing the file alone would change nothing, as the getters read only what was loaded.
    SetUpSettingsFile(file);
  }
  std::string FileText() const {
    const std::vector<uint8_t> bytes = BytesOfFile(file);
    return {bytes.begin(), bytes.end()};
  }

  // Must be declared before file, whose initialiser uses it. Both are ready when the constructor's
  // body runs.
  const TemporaryFolder folder;
  const std::filesystem::path file = folder / "new/settings.ini";
};

TEST_F(SettingsTest, LiveInTheUsersConfigurationFolder) {
  SetUpSettingsFile();
  WriteAppSettingInt("A", 1);
  EXPECT_TRUE(FileExistsAsFile(platform::HomeFolder() / ".config/brevanto/brevanto.ini"));
}

TEST_F(SettingsTest, NameAFolderForWhatDoesNotLieBesideTheProgram) {
  std::filesystem::create_directories(folder / "Elsewhere");
  const auto beside = platform::ProgramFolder() / "Elsewhere";
  EXPECT_EQ(InstalledDataFolder("Elsewhere"), beside);
  // This path is absolute, so it replaces the program folder when InstalledDataFolder joins the
  // two.
  WriteAppSettingString("DataDirectory", folder.Path().native());
  EXPECT_EQ(InstalledDataFolder("Elsewhere"), folder / "Elsewhere");
  // Found in neither place, the name is answered as if it lay beside the program.
  EXPECT_EQ(InstalledDataFolder("Nowhere"), platform::ProgramFolder() / "Nowhere");
}

TEST_F(SettingsTest, ReadsAFileThatSomebodyEditedAndKeepsTheirLines) {
  // Covers a commented key, spaces around a name, text after a number, a carriage return, a key
  // given twice and a last line without a line feed.
  StartWith("[Other]\nSize=1\n" + kHeading +
            "; Size=2\n size = -3 px\r\nGone=1\nGONE=2\nALLOWNETWORKSCRATCH=2\n[Last]\nMore=4");
  EXPECT_EQ(GetAppSettingInt("SIZE", 9), -3);
  EXPECT_EQ(GetAppSettingInt("More", 9), 9);
  // The file says 2, whose lowest bit is clear.
  EXPECT_FALSE(GetPreferenceFlag(PreferenceFlag::kAllowNetworkScratch));

  WriteAppSettingInt("Size", 5);
  WriteAppSettingString("Gone", std::nullopt);
  WriteAppSettingString("More", "a=b");
  // Both spellings of "Gone" have left, and "More" is added at the end of our section, although
  // [Last] has a key of that name.
  EXPECT_EQ(FileText(), "[Other]\nSize=1\n" + kHeading +
                            "; Size=2\nSize=5\nALLOWNETWORKSCRATCH=2\nMore=a=b\n[Last]\nMore=4\n");
}

TEST_F(SettingsTest, TextsComeBackAsTheyWereWrittenAndSetNoOtherKey) {
  // The padded and the quoted text need added quotes. A lone quote is too short to count as a
  // pair, and "[x];y" is no heading because its line starts with "Text=".
  for (const std::string text : {"", " padded ", "\"quoted\"", "\"", "[x];y", "caf\xE9"}) {
    WriteAppSettingString("Text", text);
    SetUpSettingsFile(file);
    EXPECT_EQ(GetAppSettingString("Text", "missing"), text);
  }
  WriteAppSettingString("Text", "/photos\nPRINTMODE=0");
  SetUpSettingsFile(file);
  EXPECT_EQ(GetAppSettingString("PRINTMODE"), "");
}

TEST_F(SettingsTest, AFileThatCannotBeReadIsNotOverwritten) {
  StartWith(kHeading + "Kept=1\n");
  // A privileged user could read the file whatever its permissions say, and the test would prove
  // nothing.
  const WithoutPrivileges ordinaryUser;
  permissions(file, std::filesystem::perms::owner_write);
  SetUpSettingsFile(file);
  WriteAppSettingInt("New", 2);
  // The new value is still there in memory, though it was not saved.
  EXPECT_EQ(GetAppSettingInt("New", 0), 2);

  // Makes the file readable again for the check itself.
  permissions(file, std::filesystem::perms::owner_all);
  EXPECT_EQ(FileText(), kHeading + "Kept=1\n");
}

TEST_F(SettingsTest, TheFourNewestFilesAreRemembered) {
  StartWith(kHeading + "FILE1=/a.jpg\nFILE2=/b\nFILE3=/c.jpg\n");
  // "/b" has two characters, fewer than the three a path needs, and ends the list before FILE3 is
  // reached.
  EXPECT_THAT(GetRecentFiles(), ElementsAre("/a.jpg"));

  // "/B.jpg" counts as another file, the path with a line break is refused, and the second
  // "/b.jpg" changes nothing. "/e.jpg" then pushes out "/a.jpg".
  for (const char* path : {"/b.jpg", "/B.jpg", "/line\nbreak.jpg", "/d.jpg", "/b.jpg", "/e.jpg"})
    AddRecentFile(path);
  SetUpSettingsFile(file);
  EXPECT_THAT(GetRecentFiles(), ElementsAre("/e.jpg", "/d.jpg", "/B.jpg", "/b.jpg"));
  EXPECT_EQ(RecentFileLabel(1, "/Tom & Ann.jpg"), "&2 /Tom && Ann.jpg");
}

TEST_F(SettingsTest, TheMemoryBudgetHonoursItsKeys) {
  // 64 MB less a twelfth and less the fixed 5704 KB leaves 55675563 bytes; 75 percent of that,
  // divided first, is 41756625.
  constexpr int64_t kLeftOf64 = 64 * kMegabyte - 64 * kMegabyte / 12 - 0x592000;
  const std::pair<const char*, int64_t> cases[] = {
      {"APPLICATIONMEMORY=65536", 75 * (kLeftOf64 / 100)},
      {"APPLICATIONMEMORY=65536\nMEMORYUSAGE=150", 75 * (kLeftOf64 / 100)},
      {"APPLICATIONMEMORY=65536\nMEMORYUSAGE=-5", kMegabyte},
      {"APPLICATIONMEMORY=6500", kMegabyte},
      {"APPLICATIONMEMORY=104857600\nBASERESERVE=0\nMEMORYUSAGE=50", 50 * 1024 * kMegabyte},
  };
  for (const auto& [keys, budget] : cases) {
    StartWith(kHeading + keys);
    EXPECT_EQ(ComputeMemoryBudget(), budget) << keys;
    EXPECT_THAT(FileText(), HasSubstr("FreeSpace=" + std::to_string(budget) + "\n"));
  }
}

TEST_F(SettingsTest, OnlyTooLittleMemoryStopsTheStart) {
  RecordedAlerts alerts;
  // The file has no keys yet, so this measures the machine that runs the test.
  EXPECT_TRUE(CheckMemoryAtStartup());
  EXPECT_LT(ComputeMemoryBudget(), sysconf(_SC_PHYS_PAGES) * sysconf(_SC_PAGESIZE));
  // 5120 KB are 5 MB, just under the 6 MB that the check asks for.
  StartWith(kHeading + "APPLICATIONMEMORY=5120");
  EXPECT_FALSE(CheckMemoryAtStartup());
  EXPECT_THAT(alerts.shown, ElementsAre(testing::Field(&AlertRequest::number, kAlertTooLittleMemory)));
}

}  // namespace
