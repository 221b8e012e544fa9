/*
 * Plays menu choices, shortcuts and typed keys to the zoom commands and checks the magnification,
 * the window and the part of the photo that is seen. Only InstallZoom is installed and no test
 * changes ZoomRules, so windows follow the commands that zoom. The expected numbers depend on the
 * frame size set in the fixture.
 */
#include "tools/navigation/zoom_commands.h"

#include <gtest/gtest.h>

#include "codes/tools/navigation.h"
#include "document/testing/shown_photo.h"
#include "document/view/image_scroller.h"
#include "framework/menus/menu_commands.h"
#include "framework/testing/application_fixture.h"
#include "testing/printers.h"

using platform::Key;
using platform::KeyFor;
using platform::Script;

namespace {

class ZoomCommandsTest : public ApplicationFixture {
protected:
  // The frame gets its size before any photo is shown, because fitting depends on it. Sizes give
  // the height first: 500 high and 700 wide.
  ZoomCommandsTest() {
    Install({InstallZoom});
    Play(Script().ResizeFrame({500, 700}));
  }
};

TEST_F(ZoomCommandsTest, TheMenuStepsThroughTheMagnificationsAndSizesTheWindow) {
  const ShownPhoto photo({600, 900});
  // The photo opens at -2, where it takes 300 by 450; at 1 its height of 600 would exceed the
  // frame. The list crosses from -2 to 1 both ways, as there is no step between them.
  const std::pair<const char*, int> steps[] = {{"Zoom Out", -3}, {"Zoom In", -2},    {"Zoom In", 1},
                                               {"Zoom In", 2},   {"Zoom In", 3},     {"Actual Size", 1},
                                               {"Zoom Out", -2}, {"Actual Size", 1}, {"Fit in Window", -2}};
  for (const auto& [item, magnification] : steps) {
    Play(Script().ChooseMenu({"View", item}));
    EXPECT_EQ(photo.view.Magnification(), magnification) << item;
    EXPECT_TRUE(photo.window.IsAtIdealSize()) << item;
  }
  EXPECT_TRUE(photo.IsSeenWhole());
  EXPECT_TRUE(photo.IsOnScreen());
}

TEST_F(ZoomCommandsTest, TileShowsEveryPhotoWhole) {
  const ShownPhoto large({600, 900});
  const ShownPhoto small({20, 30});
  Play(Script().ChooseMenu({"Window", "Tile"}));
  EXPECT_FALSE(large.window.GetFrame().Overlaps(small.window.GetFrame()));
  EXPECT_TRUE(large.IsSeenWhole());
  // The small photo would fit much enlarged, but tiling leaves it at 1.
  EXPECT_EQ(large.view.Magnification(), -3);
  EXPECT_EQ(small.view.Magnification(), 1);
}

TEST_F(ZoomCommandsTest, TheMiddleStaysInTheMiddle) {
  const ShownPhoto photo({600, 900});
  // The middle is compared in image coordinates, since view coordinates grow with the
  // magnification.
  const auto middle = [&] {
    const LongRect seen = photo.view.GetVisibleRect();
    return photo.view.GetZoom().ViewToImagePoint(
        {(seen.top + seen.bottom) / 2, (seen.left + seen.right) / 2});
  };
  photo.view.SetMagnification(4, WindowSizing::kFitToImage);
  photo.window.Scroller().ScrollBy({-402, 602});
  const LongPoint before = middle();
  Play(Script().Press(KeyFor('+'), {.control = true}).Press(KeyFor('+'), {.control = true}));
  EXPECT_EQ(photo.view.Magnification(), 6);
  EXPECT_EQ(middle(), before);
}

TEST_F(ZoomCommandsTest, WithAltTheyGoAllTheWayAndAreGreyedThere) {
  const ShownPhoto photo({600, 900});
  // The second round starts at 16, where the first one ended, so Alt has to cross the whole range
  // in one command.
  for (const auto& [command, end] : {std::pair(kCmdZoomIn, 16), std::pair(kCmdZoomOut, -16)}) {
    application.DispatchMenuCommand(command, {.alt = true});
    Settle();
    EXPECT_EQ(photo.view.Magnification(), end);
    EXPECT_FALSE(IsCommandEnabled(command));
  }
}

TEST_F(ZoomCommandsTest, FitInWindowKeepsASizeThatTheUserChose) {
  const ShownPhoto photo({600, 900});
  photo.window.Resize({200, 300});
  Play(Script().ChooseMenu({"View", "Fit in Window"}));
  EXPECT_EQ(photo.window.Size(), LongPoint({200, 300}));
  // At -3 the image alone would take 200 by 300, the full size of the window. At -4 it takes 150
  // by 225 and leaves room around it.
  EXPECT_EQ(photo.view.Magnification(), -4);
}

TEST_F(ZoomCommandsTest, AMaximisedWindowStaysSo) {
  const ShownPhoto photo({100, 150});
  photo.window.PlatformWindow().SetState(platform::WindowState::kMaximized);
  Play(Script().ChooseMenu({"View", "Zoom In"}).ChooseMenu({"View", "Fit in Window"}));
  EXPECT_EQ(photo.window.PlatformWindow().State(), platform::WindowState::kMaximized);
  // Fitting may enlarge here: at 3 the image takes 300 by 450 of the 500 by 700 frame.
  EXPECT_EQ(photo.view.Magnification(), 3);
  EXPECT_TRUE(photo.IsOnScreen());
}

TEST_F(ZoomCommandsTest, TheDialogTakesAFactorAndASign) {
  const ShownPhoto photo({100, 150});
  const struct {
    const char* typed;
    Key end;
    // The cases build on each other. The 3 gives -3 because reducing is still chosen from -5,
    // Escape drops both the 8 and its sign, and 1 gives 1 even while reducing is chosen.
    int magnification;
  } cases[] = {{"-5", Key::kReturn, -5},
               {"3", Key::kReturn, -3},
               {"+8", Key::kEscape, -3},
               {"1", Key::kReturn, 1},
               {"12=", Key::kReturn, 12}};
  for (const auto& [typed, end, magnification] : cases) {
    Play(Script().ChooseMenu({"View", "Zoom To"}).ExpectText("Show the photo").Type(typed).Press(end));
    EXPECT_EQ(photo.view.Magnification(), magnification) << typed;
  }
  // A sign that got into the number field could have raised an alert.
  EXPECT_TRUE(reportedAlerts.empty());
}

}  // namespace
