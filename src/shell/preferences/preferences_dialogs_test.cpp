/*
 * Drives the preferences dialogs by their menu commands and compares the preferences before,
 * during and after. The scripts click the controls by their captions, so a changed caption needs a
 * change here too.
 */
#include "shell/preferences/preferences_dialogs.h"

#include "codes/shell/preferences.h"
#include "framework/features/features.h"
#include "framework/testing/application_fixture.h"
#include "shell/preferences_record.h"

namespace {

using platform::Script;

class PreferencesDialogsTest : public ApplicationFixture {
protected:
  PreferencesDialogsTest() {
    Install(
        {InstallGeneralPreferences, InstallGeneralDialog, InstallUnitsDialog, InstallTransparencyOptions});
  }

  void Run(CommandNumber command, Script& script) {
    script.Run([&] { application.DispatchMenuCommand(command); });
  }
};

TEST_F(PreferencesDialogsTest, OnlyOkInBothDialogsAppliesASetting) {
  const PreferencesRecord before = GetPreferences();
  // Control+A selects the old tolerance, so that "50" replaces it. The two parameters name the
  // buttons that close the inner and the outer dialog.
  const auto edit = [&](const char* inMore, const char* inGeneral) {
    Script script;
    script.Click("Show single channels in colour").Click("Select by colour within");
    script.Press(platform::KeyFor('A'), {.control = true}).Type("50").Click("More");
    Run(kCmdGeneralPreferences,
        script.Click("Beep when long work is finished").Click(inMore).Click(inGeneral));
  };
  // Cancel in the outer dialog also drops what OK in the inner one had accepted, and the tolerance
  // goes back to 32.
  edit("OK", "Cancel");
  EXPECT_EQ(GetPreferences(), before);
  EXPECT_EQ(GetFeatures().Shared<WandTolerance>().levels, 32);

  PreferencesRecord expected = before;
  expected.channelsInColor = true;
  // The other way round, only the inner dialog's box is dropped; the outer dialog's own settings
  // are applied.
  edit("Cancel", "OK");
  EXPECT_EQ(GetPreferences(), expected);
  EXPECT_EQ(GetFeatures().Shared<WandTolerance>().levels, 50);
  // This round clicks the channels box off again, so only the beep is checked.
  edit("OK", "OK");
  EXPECT_TRUE(GetPreferences().beepWhenDone);
}

TEST_F(PreferencesDialogsTest, ColumnsAreReadInTheNewPoints) {
  const PreferencesRecord before = GetPreferences();
  // OK without a change must leave the record equal, so reading the fields back may not alter a
  // value by rounding.
  Run(kCmdUnitPreferences, Script().Click("OK"));
  EXPECT_EQ(GetPreferences(), before);

  Run(kCmdUnitPreferences,
      Script().Click("72.27 points to the inch, as in traditional printing").Click("OK"));
  // The field's 15 * 12 = 180 points now make 180 / 72.27 = 2.4907 inches. At 72 to the inch they
  // would make 2.5, which is well outside the tolerance.
  EXPECT_NEAR(FixedToReal(GetPreferences().columnWidth), 15 * 12 / 72.27, 1e-4);
}

TEST_F(PreferencesDialogsTest, TheGridIsPreviewedAndCancelTakesItBack) {
  const TransparencyGrid before = GetPreferences().grid;
  const auto choose = [&](const char* button) {
    Script script;
    // The check in the middle runs while the dialog is still open, so it sees the preview and not
    // the result of the button.
    script.Click("Large").Click("Colours").Click("Dark grey").Do([] {
      EXPECT_TRUE(GetPreferences().grid.shown);
    });
    Run(kCmdTransparencyOptions, script.Click(button));
  };
  choose("Cancel");
  EXPECT_EQ(GetPreferences().grid, before);
  choose("OK");
  // Large is the third size after none: 2 << 3 = 16 pixels.
  EXPECT_EQ(GetPreferences().grid,
            (TransparencyGrid{true, ToRGB16Color(0x666666), ToRGB16Color(0x333333), 16}));
}

}  // namespace
