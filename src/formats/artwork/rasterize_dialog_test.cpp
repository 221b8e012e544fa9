/*
 * Plays clicks and key presses to the rasterize dialog and compares the choices it gives back. The
 * fixture installs the formats, and Enter replaces the text of a field by selecting the old one
 * first. The runs belong together, as each begins with what the last confirmed one left behind.
 */
#include "formats/artwork/rasterize_dialog.h"

#include <gtest/gtest.h>

#include "formats/install.h"
#include "framework/testing/application_fixture.h"
#include "shell/preferences_record.h"
#include "testing/expect_failure.h"

namespace {

class RasterizeDialog : public ApplicationFixture {
protected:
  RasterizeDialog() { Install({InstallFormats}); }

  static platform::Script& Enter(platform::Script& script, const std::string& field,
                                 const std::string& text) {
    return script.Click(field).Press(platform::KeyFor('A'), {.control = true}).Type(text);
  }

  platform::Script script;
};

TEST_F(RasterizeDialog, SidesFollowEachOtherAndAllButTheSizeIsRemembered) {
  constexpr RealPoint kPage = {72, 144};
  RasterizeChoice choice;
  const auto ask = [&] { choice = AskHowToRasterize(kPage); };

  Enter(Enter(script, "Width", "4"), "Resolution", "150").Click("Colours").Click("Printing inks (CMYK)");
  script.Click("Smooth edges").Click("OK").Run(ask);
  // The page is 1 inch high and 2 wide. A width of 4 inches takes the height to 2, which at 150
  // pixels per inch makes 300 rows of 600.
  const RasterizeChoice expected = {{{300, 600}, IntToFixed(150)}, ImageMode::kCMYK, false};
  EXPECT_EQ(choice, expected);

  script.Click("Smooth edges").Click("Cancel").Run([&] { EXPECT_EQ(FailureCodeOf(ask), kErrSilent); });
  Enter(script.Click("Keep the proportions"), "Height", "2").Click("OK").Run(ask);
  // The width is back at the 2 inches of the page, while resolution, mode and hard edges come from
  // the first run. The click before Cancel left no trace.
  EXPECT_EQ(choice, (RasterizeChoice{{{300, 300}, IntToFixed(150)}, ImageMode::kCMYK, false}));
}

}  // namespace
