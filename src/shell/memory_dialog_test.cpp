/*
 * Plays the user in the memory dialog with scripts and checks what is kept afterwards. The fixture
 * sets the memory and the reserve, from which the expected sizes follow. The tests with a small
 * volume go through StartVirtualMemory instead, which opens the dialog by itself.
 */
#include "shell/memory_dialog.h"

#include <gmock/gmock.h>

#include "codes/pixels.h"
#include "foundation/settings/memory_budget.h"
#include "foundation/settings/settings.h"
#include "foundation/testing/hostile_disk.h"
#include "framework/testing/application_fixture.h"
#include "shell/preferences_record.h"
#include "testing/expect_failure.h"

namespace {

using platform::Key;
using platform::Script;

class MemoryDialogTest : public ApplicationFixture {
protected:
  MemoryDialogTest() {
    Install({InstallMemoryDialog});
    SetUpSettingsFile({});
    // This is 40 MB, and with no reserve all of it is available: 75 percent shows as 30.0 MB, 50
    // percent as 20.0 MB.
    WriteAppSettingInt("APPLICATIONMEMORY", 40 * 1024);
    WriteAppSettingInt("BASERESERVE", 0);
  }

  static void Show() { ShowMemoryDialog(MemoryDialog::kMemoryAndScratchDisks); }
};

TEST_F(MemoryDialogTest, OnlyOkKeepsTheShareAndTheDisks) {
  const auto change = [](Script& script) -> Script& {
    return script.ExpectText("30.0 MB")
        .Press(Key::kDown)
        .Press(platform::KeyFor('p'), {.alt = true})
        .Press(Key::kTab)
        .Type("50")
        .ExpectText("20.0 MB");
  };
  Script script;
  // Cancel comes first, because the second round expects 30.0 MB again, which holds only if the
  // first kept nothing.
  change(script).Click("Cancel").Run(Show);
  EXPECT_EQ(GetMemoryUsagePercent(), 75);
  EXPECT_EQ(GetPreferences().scratchVolume1, "");

  change(script).Click("OK").Run(Show);
  EXPECT_EQ(GetMemoryUsagePercent(), 50);
  EXPECT_NE(GetPreferences().scratchVolume1, "");
  EXPECT_EQ(GetPreferences().scratchVolume2, "");
}

TEST_F(MemoryDialogTest, TheShareYieldsAtLeastAMegabyte) {
  // The dialog raises this to the least share, 3 percent, and 3 percent of 40 MB is 1.2 MB.
  WriteMemoryUsagePercent(-5);
  Script().ExpectText("1.20 MB").Click("Cancel").Run(Show);
}

// A base, so that the volume is made before the application starts its threads.
struct WithSmallVolume {
  const SmallVolume volume{256 * 1024};
};
// Bases are built from left to right, so WithSmallVolume must stay first. It is also destroyed
// last, after the application.
class FullScratchDiskTest : protected WithSmallVolume, public MemoryDialogTest {};

TEST_F(FullScratchDiskTest, TheUserMayChooseAnotherBeforeTheStartFails) {
  if (!volume.Refusal().empty()) GTEST_SKIP() << volume.Refusal();
  ApplyPreferences({.scratchVolume1 = volume.Path()});

  Script().ExpectText("is full").Click("Cancel").Run(
      [] { EXPECT_EQ(FailureCodeOf(StartVirtualMemory), kErrScratchFull); });
  // This time the dialog is accepted, the small volume is dropped from the preferences and the
  // start succeeds.
  Script().ExpectText("is full").Click("Go On").Run(StartVirtualMemory);
  EXPECT_EQ(GetPreferences().scratchVolume1, "");
}

}  // namespace
