// The hand and the zoom tool, and what holds for every drag.

#include "app/testing/editor_fixture.h"
#include "document/view/image_window.h"
#include "framework/views/scroller.h"
#include "testing/printers.h"
#include "tools/base/tool_box.h"

namespace {

class LookingAroundTest : public EditorFixture {
protected:
  // The photo is 2000 x 2000 pixels, and the spot where its four squares meet is put in the
  // middle, which leaves room to scroll both ways.
  void OpenLargePhoto() {
    OpenPhoto({"rg", "by"}, 1000);
    View().SetMagnification(1, WindowSizing::kKeep);
    View().ScrollToCentre({1000, 1000});
    Settle();
  }
  static TImageView& View() { return *ActiveImageView(); }
  static LongPoint Scrolled() { return View().GetScroller()->Translation(); }
};

TEST_F(LookingAroundTest, SpaceLendsTheHandAndTheZoomToAnyTool) {
  OpenLargePhoto();
  ChooseTool("Hand");
  ChooseTool("Pointer");
  const LongPoint before = Scrolled();
  Script script;
  // OnScreen pins both ends to the screen before the photo starts to move; otherwise the goal
  // would travel along with it. The hand goes 30 up and 50 right, so the scroller's position
  // changes by 30 and -50.
  script.KeyDown(Key::kSpace).Drag(InPhoto({1000, 1000}).OnScreen(), InPhoto({970, 1050}).OnScreen());
  ExpectNoChange(script.KeyUp(Key::kSpace));
  EXPECT_EQ(Scrolled() - before, (LongPoint{30, -50}));

  // With the space bar held, a click with Control goes from 1 to 2, and one with Alt takes it
  // back.
  Play(script.KeyDown(Key::kSpace).Click(InPhoto({1000, 1000}), kControl).KeyUp(Key::kSpace));
  EXPECT_EQ(View().Magnification(), 2);
  Play(script.KeyDown(Key::kSpace).Click(InPhoto({1000, 1000}), kAlt).KeyUp(Key::kSpace));
  EXPECT_EQ(View().Magnification(), 1);
  EXPECT_EQ(Tools().Current().Id(), ToolId::kDefault);
}

TEST_F(LookingAroundTest, APhotoThatIsSeenWholeFillsItsWindowAgainWhenThatIsMaximised) {
  OpenPhoto({"rg", "by"}, 600);
  platform::Window& window = View().ImageWindow().PlatformWindow();
  constexpr int kSmall = -4;
  View().SetMagnification(kSmall, WindowSizing::kFitToImage);
  const auto setState = [&](platform::WindowState state) {
    window.SetState(state);
    Settle();
  };
  setState(platform::WindowState::kMaximized);
  EXPECT_GT(View().Magnification(), kSmall);
  EXPECT_EQ(View().Magnification(), View().GetFitMagnification(WindowSizing::kKeep));
  setState(platform::WindowState::kNormal);
  EXPECT_EQ(View().Magnification(), kSmall);

  // At 2 the photo is 2400 pixels wide and no longer seen whole, so maximising leaves its
  // magnification alone.
  View().SetMagnification(2, WindowSizing::kKeep);
  setState(platform::WindowState::kMaximized);
  EXPECT_EQ(View().Magnification(), 2);
}

TEST_F(LookingAroundTest, ADraggedRectangleFillsTheWindowAndTheFormerToolComesBack) {
  OpenLargePhoto();
  ChooseTool("Hand");
  ChooseTool("Zoom");
  Play(Script().Drag(InPhoto({900, 900}), InPhoto({960, 960})));
  EXPECT_GT(View().Magnification(), 4);
  // The check starts at 901, one pixel inside the drag, which leaves room for rounding at the
  // upper left.
  EXPECT_TRUE(View().VisibleImageRect().ContainsRect({901, 901, 960, 960}));
  EXPECT_EQ(Tools().Current().Id(), ToolId::kHand);
}

TEST_F(LookingAroundTest, EscapeGivesUpADragAndLeavesNoTrace) {
  OpenLargePhoto();
  ChooseTool("Zoom");
  // These points lie in the red square, so a pixel there that is not red belongs to the outline.
  // Eight neighbours are looked at, so a gap in the line does no harm.
  const auto hasOutline = [] {
    int marked = 0;
    for (int h = 910; h < 918; ++h)
      marked += platform::ScreenColorAt(InPhoto({900, h}).OnScreen()) != 0xFF0000u;
    return marked > 0;
  };
  Script script;
  script.MouseDown(InPhoto({900, 900})).MoveTo(InPhoto({960, 960})).WaitUntil(hasOutline, "the outline");
  Play(script.Press(Key::kEscape).MouseUp().WaitUntil([&] { return !hasOutline(); }, "a clean photo"));
  EXPECT_EQ(View().Magnification(), 1);
}

TEST_F(LookingAroundTest, ADragBeyondTheWindowScrolls) {
  OpenLargePhoto();
  ChooseTool("Zoom");
  const LongPoint before = Scrolled();
  // Five pixels past the right edge of what is seen, level with the middle, so that the scrolling
  // is sideways alone.
  const LongPoint outside = View().LocalToScreenPoint({1000, View().GetVisibleRect().right + 5});
  Script script;
  // The view scrolls while the pointer rests outside with the button held. Escape then drops the
  // drag, so no zoom upsets the comparison.
  script.MouseDown(InPhoto({900, 900})).MoveTo(outside).PassTime(std::chrono::milliseconds(100));
  Play(script.Press(Key::kEscape).MouseUp());
  EXPECT_GT(Scrolled().h, before.h);
  EXPECT_EQ(Scrolled().v, before.v);
}

TEST_F(LookingAroundTest, TheToolAndItsOptionsAreThereAgainInTheNextRun) {
  OpenPhoto({"r"});
  ChooseTool("Zoom");
  Play(Script().ChooseMenu({"View", "Palettes", "Show Tool Options"}).Click("Never resize the window"));
  End();
  OpenPhoto({"r"});
  Play(Script().ExpectText("Click to look closer").ExpectChecked("Never resize the window"));
  const LongPoint size = View().ImageWindow().Size();
  for (int step = 0; step < 15; ++step) Play(Script().ChooseMenu({"View", "Zoom In"}));
  EXPECT_EQ(View().ImageWindow().Size(), size);
}

}  // namespace
