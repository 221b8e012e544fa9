/*
 * Checks two helpers of the fixture that other tests build on: InPhoto, by reading colors back
 * from the screen, and ChooseTool, by logging the click that arrives in a palette.
 */
#include "app/testing/editor_fixture.h"

#include "document/view/image_view.h"
#include "platform/testing/probes.h"

namespace {

using EditorFixtureTest = EditorFixture;

TEST_F(EditorFixtureTest, InPhotoPointsAtItsPixelAtAnyMagnification) {
  // Each letter becomes a block of 8 by 8 pixels. {7, 8} is row 7, column 8, a corner of the green
  // block; {8, 7} is in the blue one. Swapped coordinates or a slip by one pixel along either axis
  // would meet another color.
  OpenPhoto({"rg", "bk"}, 8);
  TImageView& view = *ActiveImageView();
  for (const int magnification : {1, 2, 7}) {
    view.SetMagnification(magnification, WindowSizing::kFitToImage);
    Play(Script().WaitUntil([] { return !IsImageDrawingPending(); }));
    EXPECT_EQ(platform::ScreenColorAt(InPhoto({7, 8}).OnScreen()), 0x00FF00u) << magnification;
    EXPECT_EQ(platform::ScreenColorAt(InPhoto({8, 7}).OnScreen()), 0x0000FFu) << magnification;
  }
}

TEST_F(EditorFixtureTest, ChooseToolClicksItInItsPalette) {
  struct Palette : platform::ProbeWindow {
    using ProbeWindow::ProbeWindow;
    std::vector<platform::NamedPart> NamedParts() const override {
      return {{.name = "Brush", .bounds = {0, 0, 9, 9}}};
    }
  };
  OpenPhoto({"r"});
  platform::Log log;
  const Palette palette(log, "Tools", {.kind = platform::WindowKind::kPalette}, {50, 50, 150, 150});
  ChooseTool("Brush");
  // The part spans 0 to 9, and its middle, 4.5, is cut to 4.
  EXPECT_THAT(log, testing::Contains("Tools down 4,4"));
}

}  // namespace
