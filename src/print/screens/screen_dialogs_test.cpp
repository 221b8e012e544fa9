/*
 * Drives the dialogs with scripted clicks and keys, and checks what they write back to the
 * settings. A script only collects its steps until Run plays them against the open dialog, so each
 * test lays down the steps first and then calls Edit or script.Run. Some tests go on with the same
 * script for a second dialog.
 */
#include "print/screens/screen_dialogs.h"

#include <gtest/gtest.h>

#include "core/scope_guard.h"
#include "foundation/files/disk_file.h"
#include "framework/testing/application_fixture.h"
#include "testing/expect_failure.h"
#include "testing/temporary_folder.h"

namespace {

using platform::Script;

class ScreenDialogs : public ApplicationFixture {
protected:
  ScreenDialogs() { Install({InstallScreenDialogs}); }

  // Gives the code of the failure that a cancel raises, or nothing when the dialog was accepted.
  std::optional<FailureCode> Edit(ImageMode mode, Script& script) {
    std::optional<FailureCode> code;
    script.Run([&] { code = FailureCodeOf([&] { EditScreens(settings, mode); }); });
    return code;
  }

  // Ctrl and A select what the field holds, so the typed text replaces it instead of being added.
  static Script& Enter(Script& script, const std::string& field, const std::string& text) {
    return script.Click(field).Press(platform::KeyFor('A'), {.control = true}).Type(text);
  }

  // Starts each test with fresh preferences and puts the old ones back, since saving defaults
  // changes them.
  const ScopedValue<ScreenPreferences> defaults{GetScreenPreferences(), ScreenPreferences()};
  PrintSettings settings;
  Script script;
};

TEST_F(ScreenDialogs, ThePrintersOwnScreenGreysTheValuesButKeepsThem) {
  // The angle is grey at first because new settings use the printer's own screen. That is turned
  // off for the edits and on again before OK, so the flags end as they began while the new values
  // are kept.
  script.ExpectGreyed("Angle").Click("Use the printer’s own screen");
  Enter(script, "Angle", "-22.5").Click("Shape").Click("Line").Click("Use the printer’s own screen");
  EXPECT_FALSE(Edit(ImageMode::kGreyscale, script.Click("OK")));
  const SingleScreenSet expected{{},
                                 {.angle = RealToFixed(-22.5), .shape = DotShape::kLine, .spotFunction = {}}};
  EXPECT_EQ(settings.grayScreen, expected);

  EXPECT_EQ(Edit(ImageMode::kMultichannel, script.Click("Use the printer’s own screen").Click("Cancel")),
            kErrSilent);
  EXPECT_EQ(settings.grayScreen, expected);
}

TEST_F(ScreenDialogs, ACustomShapeNeedsATextThatOnlyCalculates) {
  settings.grayScreen.flags.printerDefault = false;
  Edit(ImageMode::kGreyscale,
       script.Click("Shape").Click("Custom").ExpectText("spot").Click("Cancel").Click("OK"));
  EXPECT_EQ(settings.grayScreen.screen.shape, DotShape::kDiamond);

  // The first OK is refused for the open brace, and the second closes the message. The typed brace
  // makes the text "{pop}", which the third accepts; the last closes the screen dialog.
  script.Click("Shape").Click("Custom").ExpectText("spot").Type("{pop").Click("OK");
  script.ExpectText("can’t be used").Click("OK").Type("}").Click("OK").Click("OK");
  Edit(ImageMode::kGreyscale, script);
  EXPECT_EQ(settings.grayScreen.screen.shape, DotShape::kCustom);
  EXPECT_EQ(settings.grayScreen.screen.spotFunction, "{pop}");
}

TEST_F(ScreenDialogs, ABitmapsScreenHasNoCustomShape) {
  HalftoneScreen screen = {.shape = DotShape::kCustom, .spotFunction = "{pop}"};
  script.ExpectText("Diamond").Click("Shape").ExpectNoText("Custom").Click("Cross").Click("OK");
  script.Run([&] { EditBitmapScreen(screen); });
  EXPECT_EQ(screen, HalftoneScreen{.shape = DotShape::kCross});
}

TEST_F(ScreenDialogs, InksKeepTheirOwnAnglesAndMayShareAShape) {
  settings.colorScreens.flags.printerDefault = false;
  HalftoneScreenSet expected = settings.colorScreens;
  script.Click("Ink").Click("Magenta").Click("Shape").Click("Line");
  // Ctrl and 3 choose the ink at index 2, so 75 stays with index 1 and the next angle goes to
  // index 2.
  Enter(script, "Angle", "75").Press(platform::KeyFor('3'), {.control = true});
  Enter(script, "Angle", "5").Click("Ink").Click("Black");
  Edit(ImageMode::kRGB, script.Click("OK"));
  expected.screens[1].angle = IntToFixed(75);
  expected.screens[2].angle = IntToFixed(5);
  for (HalftoneScreen& screen : expected.screens) screen.shape = DotShape::kLine;
  EXPECT_EQ(settings.colorScreens, expected);
}

TEST_F(ScreenDialogs, AutomaticScreensGiveTheFirstInkOfADuotoneTheScreenOfBlack) {
  // Automatic can be clicked while the printer's own screen is still on, and turns it off.
  Edit(ImageMode::kDuotone, script.Click("Automatic").ExpectText("go well together").Click("OK").Click("OK"));
  EXPECT_FALSE(settings.duotoneScreens.flags.printerDefault);
  EXPECT_EQ(settings.duotoneScreens.screens[0].angle, IntToFixed(45));
  EXPECT_NEAR(FixedToReal(settings.duotoneScreens.screens[0].frequency), 141.4, 0.001);
}

TEST_F(ScreenDialogs, ScreensAreSavedAndLoadedAsFilesOrWithAltAsTheDefaults) {
  const TemporaryFolder folder;
  const std::string file = folder / "mine.ohs";
  settings.grayScreen = {{false, true}, {.angle = IntToFixed(30), .spotFunction = {}}};
  const SingleScreenSet mine = settings.grayScreen;
  script.Click("Save")
      .ExpectText("*.ohs")
      .Press(platform::KeyFor('A'), {.control = true})
      .Type(file + "\n")
      .ExpectNoText("*.ohs");
  Edit(ImageMode::kGreyscale, script.Click(platform::Named("Save"), {.alt = true}).Click("OK"));
  // Two bytes of version, then 72 for four screens, though the dialog edits one.
  EXPECT_EQ(ReadFileContents(file).size(), 2u + 4 * 18);
  EXPECT_EQ(GetScreenPreferences().grayScreen, mine);

  script.Click("Load")
      .ExpectText("*.ohs")
      .Press(platform::KeyFor('A'), {.control = true})
      .Type(file + "\n")
      .ExpectNoText("*.ohs");
  // The file saved from one screen fills all four inks, so even the last one matches.
  Edit(ImageMode::kCMYK, script.Click("OK"));
  EXPECT_EQ(settings.colorScreens.flags, mine.flags);
  EXPECT_EQ(settings.colorScreens.screens[3], mine.screen);
}

}  // namespace
