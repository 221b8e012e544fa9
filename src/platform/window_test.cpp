/*
 * Drives windows with scripted input and checks what they log, where they lie and which colours
 * reach the screen. The script collects clicks, drags and keys, which play in Run, and the probe
 * windows write what they hear to one shared log, in order. A test therefore empties the log, by
 * TakeLog or clear, before the part it wants to judge. Tests of the fixture start with two
 * overlapping documents, of which front is active; the last test sets up its own screens and host
 * instead. Points are given as v, h and rectangles as top, left, bottom, right.
 */
#include "platform/window.h"

#include <gmock/gmock.h>
#include <malloc.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <memory>

#include "core/scope_guard.h"
#include "platform/controls/text_fields.h"
#include "platform/desktop.h"
#include "platform/look.h"
#include "platform/testing/probes.h"
#include "testing/printers.h"
#include "testing/temporary_folder.h"

namespace platform {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

// The window with caption and borders, in the coordinates of Bounds(). PlusSides adds to each
// side, so top and left are negated to move outward.
LongRect OutlineOf(const Window& window) {
  const LongRect widths = window.BorderWidths();
  return window.Bounds().PlusSides({-widths.top, -widths.left, widths.bottom, widths.right});
}

class WindowTest : public ProbeFixture {
protected:
  // From the content's top left corner: 12 above it, which is on the caption.
  static constexpr LongPoint kOnCaption{-12, 40};

  // Showing a document does not activate it, so front is activated here. Running the script and
  // clearing the log keeps what the setup caused out of the tests.
  WindowTest() {
    front.Activate();
    script.Run();
    log.clear();
  }

  LongRect WorkArea() const { return LongRect::OfSize(frame.WorkArea().Size()); }

  ProbeWindow back{log, "back", kDocument, kLeft};
  ProbeWindow front{log, "front", kDocument, kRight};
};

TEST_F(WindowTest, AClickActivatesUnlessTheWindowRefuses) {
  back.activation = Activation::kStayBehind;
  script.Click({back, {5, 5}}).Type("a").Run();
  // The press still reaches back, but front keeps both its place and the keyboard.
  EXPECT_THAT(TakeLog(), ElementsAre("back down 5,5", "back up 5,5", "front key a"));
  EXPECT_THAT(ShownWindows(), ElementsAre(&front, &back));

  back.activation = Activation::kActivate;
  script.Click({back, {5, 5}}).Type("a").Run();
  EXPECT_THAT(log,
              ElementsAre("front inactive", "back active", "back down 5,5", "back up 5,5", "back key a"));
  // The documents overlap: this point of front now lies under back.
  EXPECT_EQ(TargetAt(front.ToScreen({5, 5})).window, &back);
}

TEST_F(WindowTest, PalettesStayAboveAndTakeTypingButNoActivation) {
  ProbeWindow palette(log, "palette", kPalette, kLeft);
  ProbeWindow owned(log, "owned", {.kind = WindowKind::kPalette, .owner = &palette}, {400, 50, 450, 200});
  TextField field;
  field.SetWindow(&palette);
  field.SetBounds({0, 0, 26, 100});
  // The first click lands on the field, which takes the focus and the "x". The second is near
  // front's far corner because the palette covers its {5, 5}.
  script.Click({palette, {5, 5}}).Type("x").Click({front, {190, 290}}).Type("y").Run();

  EXPECT_EQ(field.Text(), "x");
  // There is no "front inactive" or "front active": front stayed active while the palette had the
  // keyboard.
  EXPECT_THAT(log, ElementsAre("front down 190,290", "front up 190,290", "front key y"));
  back.Activate();
  EXPECT_THAT(ShownWindows(), ElementsAre(&owned, &palette, &back, &front));
}

TEST_F(WindowTest, AWindowMayDestroyItselfAndTheNextOneBecomesActive) {
  auto doomed = std::make_unique<ProbeWindow>(log, "doomed", kDocument, LongRect{400, 50, 500, 300});
  const InputFilter filter([&](const InputEvent& event, const InputTarget&) {
    const auto* mouse = std::get_if<MouseEvent>(&event);
    // The filter sees the release before the window does, so the window is gone while its own
    // event is still on the way. That is why no "doomed up" is logged below.
    if (mouse && mouse->action == MouseEvent::Action::kUp) doomed.reset();
    return Verdict::kPass;
  });
  script.Click({*doomed, {5, 5}}).Type("a").Run();
  EXPECT_THAT(
      log, ElementsAre("front inactive", "doomed active", "doomed down 5,5", "front active", "front key a"));
}

TEST_F(WindowTest, OnlyAnAlertKeepsClicksFromTheFrame) {
  const ProbeWindow dialog(log, "dialog", kDialog, kAside);
  script.Click({front, {5, 5}}).Run();
  EXPECT_THAT(TakeLog(), ElementsAre("front down 5,5", "front up 5,5"));
  {
    const ProbeWindow alert(log, "alert", kAlert, {50, 700, 150, 900});
    script.Click({front, {5, 5}}).Click({dialog, {5, 5}}).Press(Key::kEscape).Run();
    // Both clicks are lost. Escape has no text, hence the bare "alert key "; as the alert passes
    // it on, it becomes a request to close.
    EXPECT_THAT(TakeLog(), ElementsAre("alert key ", "alert close"));
  }
  script.Type("a").Close().Run();
  EXPECT_THAT(log, ElementsAre("dialog key a", "dialog close"));
  // A close request is only a call of the handler; the dialog stays until the program hides it.
  EXPECT_TRUE(dialog.IsShown());
}

TEST_F(WindowTest, ADialogWithoutAPlaceIsCenteredOnTheFrame) {
  Window dialog(kDialog);
  dialog.SetSize({100, 200});
  dialog.Show();
  // Half of what a frame of 700 by 1000 leaves over: (700 - 100) / 2 and (1000 - 200) / 2.
  const LongRect centered = LongRect::At(frame.Bounds().TopLeft() + LongPoint{300, 400}, {100, 200});
  EXPECT_EQ(dialog.Bounds(), centered);

  Window remembered(kDialog);
  remembered.SetBounds(LongRect::At({100, 9000}, {100, 200}));
  remembered.Show();
  EXPECT_EQ(remembered.Bounds(), centered) << "its screen is gone";
}

TEST_F(WindowTest, CaptureAndDisabling) {
  front.CaptureMouse();
  script.Click({back, {0, 0}}).Run();
  // The click on back's corner comes to front in front's own coordinates, as that corner is 50
  // above and 150 left of its content.
  EXPECT_THAT(TakeLog(), ElementsAre("front down -50,-150", "front up -50,-150"));
  // Front still has the mouse captured, yet the click on OK must reach the alert, or the box would
  // stay open.
  script.Click("OK").Run([] { ShowMessageBox("", "An alert can still be answered."); });
  front.ReleaseMouse();
  front.SetEnabled(false);
  script.Click({front, {5, 5}}).Type("a").Close(front).Run();
  // This also shows that the click on OK did not go to front.
  EXPECT_THAT(log, IsEmpty());
}

TEST_F(WindowTest, TheUserMovesResizesAndCloses) {
  front.SetSizeLimits({50, 200}, {220, 1000});
  script.Drag({front, kOnCaption}, {front, kOnCaption + LongPoint{30, -20}}).Run();
  EXPECT_EQ(front.Bounds(), (kRight + LongPoint{30, -20}));

  // Starts on the border's lower right corner, 200 down and 302 to the left. The height stops at
  // its maximum of 220, the width at its minimum of 200.
  script.Drag({front, {202, 302}}, {front, {402, 0}}).Close(front).Run();
  EXPECT_EQ(front.Size(), (LongPoint{220, 200}));
  EXPECT_EQ(front.Content().Size(), front.Size());
  // The last pixel of the content: the part gained by resizing has been painted too.
  EXPECT_EQ(ScreenColorAt(front.ToScreen({219, 199})), ProbeWindow::kColor);
  EXPECT_THAT(log, ElementsAre("front close"));

  script.Drag({front, kOnCaption}, {front, {-2000, 3000}}).Run();
  EXPECT_EQ(TargetAt(front.ToScreen(kOnCaption)).window, &front) << "the caption must stay in reach";
}

TEST_F(WindowTest, AMaximizedDocumentFollowsTheFrame) {
  script.DoubleClick({front, kOnCaption}).ResizeFrame({500, 640}).Run();
  EXPECT_EQ(frame.WorkArea().Width(), 640);
  EXPECT_EQ(OutlineOf(front), WorkArea());
  // Once for being maximised and once for the smaller frame.
  EXPECT_EQ(front.resizes, 2);
  script.DoubleClick({front, kOnCaption}).Run();
  EXPECT_EQ(front.Bounds(), kRight);
}

TEST_F(WindowTest, AGrowingFrameIsNotShownBeforeItsDocumentHasPainted) {
  front.SetState(WindowState::kMaximized);
  // New parts hold this colour until they are painted, so seeing it on the screen would mean that
  // the frame was shown too early.
  front.SetBackground(0xFF00FF);
  front.onResize = [&] {
    EXPECT_NE(ScreenColorAt(front.ToScreen(front.Size() - LongPoint{1, 1})), 0xFF00FFu);
  };
  script.ResizeFrame({800, 1200}).Run();
  // Column 1199 lies in what the frame gained.
  EXPECT_EQ(ScreenColorAt(front.ToScreen({100, 1199})), ProbeWindow::kColor);
}

TEST_F(WindowTest, ASmallerFramePushesAPaletteAsideOnlyForAWhile) {
  const LongRect place{50, 800, 200, 980};
  const ProbeWindow palette(log, "palette", kPalette, place);
  script.ResizeFrame({500, 640}).Run();
  // The palette was put at 800 to 980, beyond the new width of 640, so it is moved until its
  // border touches the edge. Its chosen place is kept for when there is room again.
  EXPECT_EQ(OutlineOf(palette).right, 640);
  script.ResizeFrame({700, 1000}).Run();
  EXPECT_EQ(palette.Bounds(), place);
}

TEST_F(WindowTest, TileAndCascadeLeavePalettesAndMinimizedDocumentsAlone) {
  const ProbeWindow palette(log, "palette", kPalette, kLeft);
  ProbeWindow third(log, "third", kDocument, kLeft);
  ProbeWindow minimized(log, "minimized", kDocument, kLeft);
  minimized.Activate();
  minimized.SetState(WindowState::kMinimized);
  // Minimising hands the turn to third, which lies in front, not to front, which was active
  // before.
  EXPECT_EQ(ActiveDocument(), &third);
  // Tiling has to deal with a maximised document as well.
  front.SetState(WindowState::kMaximized);

  frame.TileDocuments(LongRect::OfSize(frame.WorkArea().Size()));
  const Window* documents[] = {&back, &front, &third};
  for (const Window* one : documents) {
    EXPECT_TRUE(WorkArea().ContainsRect(OutlineOf(*one)));
    // Each document may overlap itself only.
    for (const Window* other : documents)
      EXPECT_EQ(OutlineOf(*one).Overlaps(OutlineOf(*other)), one == other);
  }
  // 20 above the foot of the work area, where the minimised document has its caption; tiling must
  // leave it in reach there.
  EXPECT_EQ(TargetAt(frame.WorkArea().TopLeft() + LongPoint{WorkArea().bottom - 20, 40}).window, &minimized);

  frame.CascadeDocuments(LongRect::OfSize(frame.WorkArea().Size()));
  // Each document lies one caption height further down and right than the one before; third is two
  // steps from back.
  EXPECT_EQ(third.Bounds(), (back.Bounds() + LongPoint{2 * look::kCaptionHeight, 2 * look::kCaptionHeight}));
  EXPECT_EQ(palette.Bounds(), kLeft);
  minimized.SetState(WindowState::kNormal);
  EXPECT_EQ(minimized.Bounds(), kLeft);
}

TEST_F(WindowTest, InvalidAreasAddUpAndUpdateNowShowsThem) {
  // Black marks what is not repainted, so that the screen shows below exactly how far painting
  // went.
  FillRect(front.Content(), {0, 0, 30, 30}, 0);
  front.ContentChanged({0, 0, 30, 30});
  front.painted = {};
  front.Invalidate(LongRect{-5, -5, 10, 10});
  front.Invalidate(LongRect{10, 0, 20, 10});
  front.Validate(LongRect{15, 0, 20, 10});
  front.UpdateNow();
  // The first area is clipped to the content, giving rows 0 to 10. The second adds rows 10 to 20,
  // of which Validate takes back the last five.
  EXPECT_EQ(front.painted, Region(LongRect{0, 0, 15, 10}));
  EXPECT_EQ(ScreenColorAt(front.ToScreen({14, 9})), ProbeWindow::kColor);
  EXPECT_EQ(ScreenColorAt(front.ToScreen({15, 9})), 0u);
}

TEST_F(WindowTest, ScrollingMovesPixelsAndWhatIsInvalid) {
  const LongRect area{10, 10, 50, 50};
  for (const LongPoint distance : {LongPoint{3, -4}, {-3, 4}, {0, 2}}) {
    // Repainting the area removes the red pixel of the round before and leaves nothing invalid.
    front.Invalidate(area);
    front.UpdateNow();
    FillRect(front.Content(), {20, 20, 21, 21}, 0xFF0000);
    front.Invalidate(LongRect{30, 30, 32, 32});
    front.ScrollContent(area, distance);
    // Exactly one: the pixel was moved, not copied. Old and new place of the area overlap, so a
    // copy in the wrong order would smear it.
    EXPECT_EQ(std::ranges::count(front.Content().Pixels(), 0xFFFF0000), 1);
    EXPECT_EQ(front.Content().At(LongPoint{20, 20} + distance), 0xFFFF0000);
    // For {3, -4} the area moves to {13, 6, 53, 46}. That uncovers rows 10 to 13 and columns 46 to
    // 50, and the invalid square is now at {33, 26, 35, 28}.
    EXPECT_EQ(front.UpdateRegion(),
              (Region(area) - (area + distance)) | (LongRect{30, 30, 32, 32} + distance));
  }
}

TEST_F(WindowTest, TheOverlayCrossesWindowsWithoutTouchingThem) {
  const Image before = front.Content();
  const LongPoint inside = front.ToScreen({5, 5});
  const LongPoint outside = front.ToScreen({5, 400});
  // The right and bottom sides are exclusive, so one more is needed to take in the outer point.
  ShowOverlay(LongRect::FromPoints(inside, outside + LongPoint{1, 1}));
  PollInput();
  // The overlay flips the top bit of each colour channel, so it shows on any colour, and on the
  // work area as well as on the window.
  EXPECT_EQ(ScreenColorAt(inside), ProbeWindow::kColor ^ 0x808080);
  EXPECT_EQ(ScreenColorAt(outside), look::kWork ^ 0x808080);
  EXPECT_EQ(front.Content(), before);
  HideOverlay();
  PollInput();
  EXPECT_EQ(ScreenColorAt(inside), ProbeWindow::kColor);
}

TEST_F(WindowTest, ColumnAndStripTakeRoomOnlyWhileShown) {
  const LongRect whole = frame.WorkArea();
  {
    const ProbeWindow strip(log, "strip", {.kind = WindowKind::kStrip}, LongRect::OfSize({60, 1}));
    const ProbeWindow column(log, "column", {.kind = WindowKind::kColumn}, LongRect::OfSize({1, 90}));
    script.Click({strip, {5, 5}}).Run();
    // One more than the chosen 60 and 90, on the side that faces the work area.
    EXPECT_EQ(frame.WorkArea(), whole.PlusSides({61, 91, 0, 0}));
    EXPECT_EQ(column.Size(), (LongPoint{whole.Height(), 90}));
    // The column has the full height; the strip begins beside it and so loses 91 of the width.
    EXPECT_EQ(strip.Size(), (LongPoint{60, whole.Width() - 91}));
    EXPECT_THAT(log, ElementsAre("strip down 5,5", "strip up 5,5"));
  }
  EXPECT_EQ(frame.WorkArea(), whole);
}

TEST_F(WindowTest, TheHintShowsOnlyInAnEmptyWorkArea) {
  frame.SetWorkAreaHint("Open a photo");
  back.Hide();
  EXPECT_THAT(VisibleTexts(), Not(Contains("Open a photo")));
  front.Hide();
  EXPECT_THAT(VisibleTexts(), Contains("Open a photo"));
  EXPECT_EQ(ActiveDocument(), nullptr);
}

TEST_F(WindowTest, TheFrameKeepsItsNormalPlaceWhileMaximizedAndNeverClosesItself) {
  const FramePlacement placement{.bounds = {40, 50, 640, 850}, .maximized = true};
  frame.SetPlacement(placement);
  script.Close().Run();
  // The placement still tells the bounds from before maximising, not those the frame has now.
  EXPECT_EQ(frame.Placement(), placement);
  EXPECT_THAT(log, ElementsAre("frame close"));
  EXPECT_TRUE(frame.IsShown());
}

size_t ResidentBytes() {
  // Gives freed heap memory back to the system first, or it would still count as resident. The
  // second number in statm is the resident size, in pages.
  malloc_trim(0);
  size_t total = 0;
  size_t resident = 0;
  std::ifstream("/proc/self/statm") >> total >> resident;
  return resident * size_t(sysconf(_SC_PAGESIZE));
}

TEST_F(WindowTest, AThousandWindowsAndDialogsLeaveNothingBehind) {
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
  GTEST_SKIP() << "The sanitiser holds freed memory back.";
#endif
  size_t afterHundred = 0;
  for (int round = 1; round <= 1000; ++round) {
    {
      ProbeWindow document(log, "document", kDocument, kLeft);
      script.Click({document, {5, 5}}).Click("OK").Run([&] {
        document.onDown = [] { ShowMessageBox("Dialog", "Once more."); };
      });
    }
    // The log would otherwise grow with the rounds and count as a leak.
    log.clear();
    // The first hundred rounds may fill caches that stay. After them, 900 rounds may add 1 MB, so
    // a loss of some 1100 bytes a round is noticed.
    if (round == 100) afterHundred = ResidentBytes();
  }
  EXPECT_LE(ResidentBytes(), afterHundred + 1'000'000);
}

TEST_F(WindowTest, ADialogThatIsLargerThanTheScreenScrolls) {
  const LongPoint size{MainScreen().bounds.Height() + 200, 300};
  const ProbeWindow tall(log, "tall", kDialog, LongRect::At({30, 40}, size));
  script.Run();
  // Size() still tells the whole content, not the part that fits the screen.
  EXPECT_EQ(tall.Size(), size);
  // 40 above the foot of the visible part, in the middle of the scroll bar, which lies to the
  // right of the content.
  const LongPoint footOfBar{30 + LargestDialogSize().v - 40, 40 + size.h + look::kScrollBarWidth / 2};
  script.Click(footOfBar).Click({tall, {size.v - 5, 5}}).Run();
  EXPECT_LT(tall.ToScreen(size).v, MainScreen().bounds.bottom);
  // After scrolling, the click must arrive in coordinates of the whole content, not of the visible
  // part.
  EXPECT_EQ(TakeLog().back(), "tall up " + ProbeWindow::Text({size.v - 5, 5}));
}

TEST(TwoScreens, AWindowHearsOfANewRatioAlsoWhenTheProgramHasPlacedItMeanwhile) {
  const TemporaryFolder folder;
  std::ofstream(folder.Path() / "two.json") << R"({"screens": [
      {"name": "one", "width": 1000, "height": 800},
      {"name": "two", "width": 1000, "height": 800, "x": 1000, "dpr": 2}]})";
  // A copy, because setenv may overwrite the text that getenv points to.
  const std::string usual = std::getenv("QT_QPA_PLATFORM");
  // Declared before the host, so it runs after the host is gone.
  const ScopeExit restore([&] { setenv("QT_QPA_PLATFORM", usual.c_str(), 1); });
  setenv("QT_QPA_PLATFORM", ("offscreen:configfile=" + (folder.Path() / "two.json").string()).c_str(), 1);

  // Qt reads the platform when the application starts, so the variable must be set by now.
  const Host host;
  Log log;
  ProbeFrame frame(log);
  ProbeWindow photo(log, "photo", {.resizable = true}, {50, 50, 250, 350});
  Script().Run();
  // From 1030 to 1930 across, wholly on the second screen, which begins at 1000.
  frame.SetPlacement({.bounds = {20, 1030, 720, 1930}});
  while (MainScreen().ratio != 2) PollInput();
  // The size stays 200 by 300 and SetBounds calls no handler, so the one OnResize counted below
  // can only come from the new ratio.
  photo.SetBounds({60, 60, 260, 360});
  Script().Run();
  EXPECT_EQ(photo.Content().Ratio(), 2);
  EXPECT_EQ(photo.resizes, 1);
}

}  // namespace
}  // namespace platform
