/*
 * Checks what overlays leave on the screen, by comparing pixels of a shown photo at two display
 * scales. The main tool is EqualsAFreshPaint, which sets the result of piecemeal painting against
 * one complete repaint. Most tests put an overlay in a block of its own, or drop it, and then ask
 * whether the bare photo is back. The clock is a plain field, so the marching edges move only when
 * a test advances it.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "codes/document/view.h"
#include "document/testing/shown_photo.h"
#include "document/testing/test_documents.h"
#include "document/view/contour_overlay.h"
#include "document/view/image_overlay.h"
#include "document/view/image_scroller.h"
#include "document/view/mask_outline.h"
#include "document/view/outline_overlay.h"
#include "document/view/view_commands.h"
#include "foundation/coordinates.h"
#include "foundation/geometry/subpixel.h"
#include "framework/testing/application_fixture.h"
#include "graphics/drawing/drawing.h"
#include "pixels/masks/polygon_shape.h"
#include "pixels/testing/test_pixels.h"
#include "testing/printers.h"

namespace {

// A base class, so that it is in force before the display is opened.
class OverlayRatio : public testing::WithParamInterface<const char*> {
protected:
  OverlayRatio() { setenv("QT_SCALE_FACTOR", GetParam(), 1); }
  ~OverlayRatio() override { setenv("QT_SCALE_FACTOR", "1", 1); }
};

class OverlayTest : public OverlayRatio, public ApplicationFixture {
protected:
  OverlayTest() {
    GetServices().ticks = [this] { return now; };
    // The window is 160 high and 250 wide, so the 90 by 130 photo must scroll at magnification 5,
    // where it measures 450 by 650.
    photo.window.Resize({160, 250});
    Settle();
  }

  platform::Image Screen() {
    photo.view.UpdateNow();
    return photo.window.PlatformWindow().Content();
  }
  // The point counts from the image's top left corner, so negative coordinates reach the
  // pasteboard.
  platform::Pixel PixelAt(LongPoint magnified) {
    return Screen().At(photo.view.ImageRectOnDevice().TopLeft() + magnified);
  }
  // What many small paints have left is what one whole paint makes.
  bool EqualsAFreshPaint() {
    // The patched picture must be taken before InvalidateAll, or two complete paints would be
    // compared with each other.
    const platform::Image patched = Screen();
    photo.window.InvalidateAll();
    return Screen() == patched;
  }
  void ScrollAndZoomAbout() {
    for (const int magnification : {5, -2, 1}) {
      photo.view.SetMagnification(magnification, WindowSizing::kKeep);
      // The new magnification is painted before the scroll, so that the scroll has to deal with an
      // overlay already on the screen.
      Screen();
      photo.window.Scroller().ScrollBy({-36, 20});
      EXPECT_TRUE(EqualsAFreshPaint()) << "at " << magnification;
    }
  }

  int64_t now = 0;
  ShownPhoto photo{{90, 130}};
};

INSTANTIATE_TEST_SUITE_P(, OverlayTest, testing::Values("1", "1.25"));

// The radius itself is included: a disc of radius 30 around {20, 20} still covers {-10, 20}, but
// not {-11, 20}.
PixelRule Disc(LongPoint centre, int radius, uint8_t value) {
  return [=](LongPoint at) { return LengthSquared(ToRealPoint(at - centre)) <= radius * radius ? value : 0; };
}

TEST_P(OverlayTest, FeedbackReachesThePasteboardAndLeavesNoTrace) {
  {
    TDragFeedback feedback(photo.view);
    for (const LongRect& box : {LongRect{10, 10, 50, 60}, {-8, -12, 30, 40}}) {
      // The drawing reaches 5 beyond the box on every side, to show that it is clipped to the box.
      feedback.Show(box, [=](GraphicsPort& port) { InvertRegion(port, box.InsetByPoint({-5, -5})); });
      EXPECT_TRUE(EqualsAFreshPaint());
    }
    // This point is in the second box, and its colour is the pasteboard's inverted: 0x8A becomes
    // 0x75, and 0x8C becomes 0x73. The next point lies above the box's top of -8 but inside the
    // inverted area, which begins at -13, so it must keep the pasteboard's colour.
    EXPECT_EQ(PixelAt({-4, -4}), 0xFF757573u);
    EXPECT_EQ(PixelAt({-12, -4}), 0xFF8A8A8Cu);
  }
  EXPECT_TRUE(photo.IsOnScreen());
}

TEST_P(OverlayTest, ContoursFollowScrollingAndZoomingAndLeaveNoTrace) {
  {
    TContourOverlay contour(photo.view);
    for (const LongPoint centre : {LongPoint{50, 70}, {20, 20}}) {
      const PixelBufferRef disc = NewBufferOf({-20, -20, 100, 120}, Disc(centre, 30, 255));
      // The drawer holds its own reference to the disc, because the contour goes on calling it
      // after this turn of the loop has ended.
      contour.Show([disc](BitPlane to, const LongRect& area, int magnification) {
        DrawMaskOutlineZoomed(to, area, *disc, disc->Bounds(), MaskInside::kFromHalf, magnification);
      });
      EXPECT_TRUE(EqualsAFreshPaint());
    }
    // The topmost pixel of the second disc, on the pasteboard above the image.
    EXPECT_EQ(PixelAt({-10, 20}), platform::kBlackPixel);
    ScrollAndZoomAbout();
  }
  EXPECT_TRUE(photo.IsOnScreen());
}

TEST_P(OverlayTest, OutlinesFollowTheirShapesAndLeaveEachOtherIntact) {
  const auto line = [](LongPoint from, LongPoint to) {
    const auto shape = MakeCounted<TPolygonShape>();
    for (const LongPoint pixel : {from, to}) shape->AddPoint(ToSubpixel(pixel) + LongPoint{16, 16});
    return shape;
  };
  // The tool's line runs down column 30 and the document's along row -4, so they cross at {-4,
  // 30}. Were the two drawn by inversion, that pixel would cancel out.
  const auto tool = line({-10, 30}, {60, 30});
  {
    TOutlineOverlay overlay(photo.view);
    overlay.SetDocumentOutline(line({-4, 10}, {-4, 80}));
    const platform::Image alone = Screen();
    overlay.SetToolOutline(tool);
    EXPECT_EQ(PixelAt({-4, 30}), platform::kBlackPixel) << "where they cross";
    EXPECT_EQ(PixelAt({-8, 30}), platform::kBlackPixel);

    // Only the shape is told of the change. Its line now runs along row -10 from column 30 to 90,
    // so {-8, 30} must be cleared and {-10, 60} drawn.
    tool->SetLastPoint(ToSubpixel(LongPoint{-10, 90}) + LongPoint{16, 16});
    EXPECT_NE(PixelAt({-8, 30}), platform::kBlackPixel);
    EXPECT_EQ(PixelAt({-10, 60}), platform::kBlackPixel);
    EXPECT_TRUE(EqualsAFreshPaint());

    overlay.SetToolOutline(nullptr);
    // Taking the tool's outline away must also leave the crossing pixel of the other one in place.
    EXPECT_TRUE(Screen() == alone);
    overlay.SetToolOutline(tool);
    ScrollAndZoomAbout();
  }
  // The shape outlives the overlay, so this change must no longer reach it.
  tool->AddPoint({0, 0});
  EXPECT_TRUE(photo.IsOnScreen());
}

TEST_P(OverlayTest, OverlaysMayOutliveTheirView) {
  auto other = std::make_unique<ShownPhoto>(LongPoint{20, 20});
  TDragFeedback feedback(other->view);
  TContourOverlay contour(other->view);
  // The view goes first. Showing something afterwards must not call the drawers, not even once
  // pending events have been handled.
  other.reset();
  feedback.Show(LongRect{0, 0, 5, 5}, [](GraphicsPort&) { ADD_FAILURE(); });
  contour.Show([](BitPlane, const LongRect&, int) { ADD_FAILURE(); });
  Settle();
}

TEST_P(OverlayTest, EdgesLieExactlyOnTheSelectionsRimAndLeaveNoTrace) {
  const LongRect bounds = photo.document.GetBounds();
  const LongRect box = {10, 21, 70, 129};
  const struct {
    const char* what;
    PixelBufferRef mask;
    // The lowest value that counts as inside. The faint disc holds nothing above 9, so no pixel
    // reaches 128 and its outline is expected around every value from 1 up.
    int least;
  } cases[] = {
      {"a rectangle", NewConstantPixelBuffer(box, 8, 255), 128},
      {"a disc that the canvas cuts", NewBufferOf(bounds, Disc({70, 110}, 35, 200)), 128},
      {"a faint disc", NewBufferOf(bounds, Disc({40, 60}, 20, 9)), 1},
  };
  const platform::Image bare = Screen();
  for (const auto& [what, mask, least] : cases) {
    photo.document.Selection().SetSelection(mask);
    const platform::Image screen = Screen();
    const LongPoint origin = photo.view.ImageRectOnDevice().TopLeft();
    const auto isIn = [&](LongPoint at) {
      // Pixels beyond the mask's bounds are outside, so where the canvas cuts the second disc, the
      // cut itself belongs to the rim.
      return mask->Bounds().ContainsPoint(at) && mask->GetPixel(at) >= least;
    };
    int wrong = 0;
    for (LongPoint at; at.v < bounds.bottom; ++at.v) {
      for (at.h = 0; at.h < bounds.right; ++at.h) {
        const bool isRim = isIn(at) && !(isIn({at.v - 1, at.h}) && isIn({at.v + 1, at.h}) &&
                                         isIn({at.v, at.h - 1}) && isIn({at.v, at.h + 1}));
        const platform::Pixel pixel = screen.At(at + origin);
        // A rim pixel may be black or white, depending on where the dashes stand. All others must
        // be just as they were without a selection.
        wrong += isRim ? pixel != platform::kBlackPixel && pixel != platform::kWhitePixel
                       : pixel != bare.At(at + origin);
      }
    }
    EXPECT_EQ(wrong, 0) << what;
  }
  ScrollAndZoomAbout();
  photo.document.Selection().DropSelection();
  EXPECT_TRUE(photo.IsOnScreen());
}

TEST_P(OverlayTest, EdgesMarchInTheActiveViewUnlessTheyAreHidden) {
  Install({InstallViewCommands});
  photo.document.Selection().SetSelection(NewBufferOf(photo.document.GetBounds(), Disc({40, 60}, 30, 255)));
  const platform::Image first = Screen();
  for (int step = 1; step <= 8; ++step) {
    now += 6;
    photo.view.Idle(IdlePhase::kContinue);
    // No time has passed since the call before, so this one must not move the edges. If it did,
    // the first picture would be back at step 4 instead of step 8.
    photo.view.Idle(IdlePhase::kContinue);
    EXPECT_EQ(Screen() == first, step == 8);
  }

  EXPECT_TRUE(application.DispatchMenuCommand(kCmdToggleEdges));
  EXPECT_TRUE(photo.IsOnScreen());
  // A new selection brings hidden edges back.
  photo.document.Selection().SetSelection(NewConstantPixelBuffer({5, 5, 9, 9}, 8, 255));
  EXPECT_FALSE(photo.IsOnScreen());
  // Opening a second photo makes the first view inactive, and its edges disappear although its
  // selection remains.
  const ShownPhoto other({20, 20});
  EXPECT_TRUE(photo.IsOnScreen());
}

}  // namespace
