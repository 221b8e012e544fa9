/*
 * Runs image windows and compares the screen with the photo after zooming, scrolling, resizing,
 * typing and changes of the image. One fixture repeats its tests at several ratios of the screen;
 * the other gives the frame a fixed size, on which the expected magnifications depend. ShownPhoto
 * brings together a document, its window and its view, and has to live as long as a test needs the
 * window. Points and sizes give the vertical part first.
 */
#include "document/view/image_view.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "document/testing/shown_photo.h"
#include "document/testing/test_documents.h"
#include "document/view/image_scroller.h"
#include "document/view/top_bar.h"
#include "framework/testing/application_fixture.h"
#include "pixels/testing/test_pixels.h"
#include "platform/image.h"
#include "testing/printers.h"

using platform::Key;
using platform::Script;
using platform::Spot;

namespace {

// A base class, so that it is in force before the display is opened.
class ScreenRatio : public testing::WithParamInterface<const char*> {
protected:
  ScreenRatio() { setenv("QT_SCALE_FACTOR", GetParam(), 1); }
  ~ScreenRatio() override { setenv("QT_SCALE_FACTOR", "1", 1); }
};

// The order of the bases matters: ScreenRatio is built before the application and destroyed after
// it, so the ratio is in force for the application's whole life.
class ImageViewAtRatioTest : public ScreenRatio, public ApplicationFixture {};

INSTANTIATE_TEST_SUITE_P(, ImageViewAtRatioTest, testing::Values("1", "1.25", "2"));

TEST_P(ImageViewAtRatioTest, ShowsTheImageInRealPixelsAtEveryMagnificationAndAfterScrolling) {
  // None of the reductions below divides 701 or 1103, so the last row and column of blocks are
  // incomplete.
  ShownPhoto photo({701, 1103});
  ASSERT_EQ(photo.view.GetZoom().ratio, std::atof(GetParam()));
  photo.window.Resize({180, 250});
  for (const int magnification : {-16, -7, -3, -2, 1, 2, 5, 16}) {
    photo.view.SetMagnification(magnification, WindowSizing::kKeep);
    EXPECT_TRUE(photo.IsOnScreen());
    for (const LongPoint distance : {LongPoint{7, -13}, {-32, 20}, {99999, 99999}, {-99999, -99999}}) {
      photo.window.Scroller().ScrollBy(distance);
      EXPECT_TRUE(photo.IsOnScreen()) << "after scrolling by " << testing::PrintToString(distance);
    }
  }
}

TEST_P(ImageViewAtRatioTest, RedrawsAllOfAChangedArea) {
  ShownPhoto photo({90, 130});
  const LongRect area = {31, 44, 50, 71};
  TPixelBuffer& green = *photo.document.GetChannelRef(1);
  for (const int magnification : {-3, 1, 3}) {
    // The zoom draws with green inverted, so the screen is wrong until the second inversion has
    // been announced and drawn. At -3, rows 31 to 49 touch blocks 10 to 16, and the outer ones,
    // covered in part, must be redrawn as well.
    green.InvertRect(area);
    photo.view.SetMagnification(magnification, WindowSizing::kFitToImage);
    ASSERT_FALSE(photo.IsOnScreen());
    green.InvertRect(area);
    photo.document.InvalidateRect(ChannelMaskBit(1), area);
    EXPECT_TRUE(photo.IsOnScreen());
  }
}

class ImageViewTest : public ApplicationFixture {
protected:
  ImageViewTest() { Play(Script().ResizeFrame({500, 700})); }

  bool LiesInWorkArea(const TWindow& window) const {
    const LongRect borders = window.PlatformWindow().BorderWidths();
    return LongRect::OfSize(frame.WorkArea().Size())
        .ContainsRect(
            window.GetFrame().PlusSides({-borders.top, -borders.left, borders.bottom, borders.right}));
  }
};

TEST_F(ImageViewTest, ANewPhotoIsSeenWholeInsideTheWorkArea) {
  // At -8, 4968 columns take exactly 621 pixels; one column more needs a 622nd, which no longer
  // fits, so that photo opens at -9.
  const struct {
    LongPoint size;
    int magnification;
  } cases[] = {{{1, 1}, 1},        {{200, 300}, 1}, {{1000, 1500}, -3},
               {{1500, 1000}, -5}, {{3, 4968}, -8}, {{3, 4969}, -9}};
  for (const auto& [size, magnification] : cases) {
    const ShownPhoto photo(size);
    EXPECT_EQ(photo.view.Magnification(), magnification);
    EXPECT_TRUE(photo.IsSeenWhole());
    EXPECT_EQ(photo.window.Scroller().MaximumTranslation(), LongPoint{});
    EXPECT_TRUE(LiesInWorkArea(photo.window));
    EXPECT_TRUE(photo.IsOnScreen());
    EXPECT_EQ(ActiveImageView(), &photo.view);
  }
  EXPECT_EQ(ActiveImageView(), nullptr);
}

TEST_F(ImageViewTest, TheSmallestAndTheThinnestPhotoCanBeSeenToTheirEnds) {
  for (const LongPoint size : {LongPoint{1, 1}, {1, 30000}, {30000, 1}}) {
    const ShownPhoto photo(size);
    for (const int magnification : {kMinMagnification, kMaxMagnification}) {
      photo.view.SetMagnification(magnification, WindowSizing::kFitToImage);
      photo.window.Scroller().ScrollBy({999999, 999999});
      EXPECT_EQ(photo.view.GetVisibleRect().BottomRight(), photo.view.Size());
      EXPECT_TRUE(photo.IsOnScreen() && LiesInWorkArea(photo.window));
    }
  }
}

TEST_F(ImageViewTest, NewWindowsAreStaggeredOverSixPlaces) {
  std::vector<std::unique_ptr<ShownPhoto>> photos;
  // The photos stay open in the vector, and the seventh is back at the place of the first.
  for (const int32_t offset : {0, 20, 40, 60, 80, 100, 0}) {
    photos.push_back(std::make_unique<ShownPhoto>(LongPoint{50, 50}));
    EXPECT_EQ(photos.back()->window.GetFrame(), photos[0]->window.GetFrame() + LongPoint({offset, offset}));
  }
}

TEST_F(ImageViewTest, ATurnedPhotoIsStillSeenWholeAndUndoBringsBackItsWindow) {
  ShownPhoto photo({1000, 1500});
  const LongRect before = photo.window.GetFrame();

  photo.Replace({1500, 1000}, 7);
  EXPECT_TRUE(photo.IsSeenWhole() && photo.window.IsAtIdealSize() && LiesInWorkArea(photo.window));
  EXPECT_TRUE(photo.IsOnScreen());
  // Magnification -5 shows a fifth, hence 20 %. The text below gives the width first, while the
  // size passed to Replace gives the height first.
  EXPECT_EQ(photo.window.TopBar().MagnificationText(), "20 %");
  EXPECT_EQ(photo.window.TopBar().SizeText(), "1000 × 1500 pixels");

  photo.Replace({1000, 1500}, 0);
  EXPECT_EQ(photo.view.Magnification(), -3);
  EXPECT_EQ(photo.window.GetFrame(), before);
  EXPECT_TRUE(photo.IsOnScreen());
}

TEST_F(ImageViewTest, AnotherImageLeavesTheUsersOwnWindowSizeAndZoomAlone) {
  ShownPhoto photo({1000, 1500});
  photo.window.Resize({200, 300});
  // At 2 the photo takes 2000 by 3000 pixels in a window of 200 by 300, so it is not seen whole
  // and must not be fitted again.
  photo.view.SetMagnification(2, WindowSizing::kKeep);
  photo.Replace({300, 200}, 7);
  EXPECT_EQ(photo.view.Magnification(), 2);
  EXPECT_EQ(photo.window.Size(), LongPoint({200, 300}));
  EXPECT_TRUE(photo.IsOnScreen());
}

TEST_F(ImageViewTest, TheChoiceOfChannelsOutlastsATurnButNotAChangeOfMode) {
  ShownPhoto photo({20, 30});
  photo.view.SetChannelState(0b010, 0b011);
  photo.Replace({30, 20}, 7);
  EXPECT_EQ(photo.view.TargetChannels(), 0b010u);
  EXPECT_EQ(photo.view.ShownChannels(), 0b011u);

  // The size stays the same, so it is the mode alone that makes the view drop its choice and show
  // the four channels of the new image.
  ImageDataRef inks = NewNoiseDocument({30, 20}, 1, {ImageMode::kCMYK, 8, 4})->ImageData();
  photo.document.ExchangeImageData(inks);
  EXPECT_EQ(photo.view.ShownChannels(), 0b1111u);
}

TEST_F(ImageViewTest, CtrlAndTheWheelZoomAroundThePointer) {
  ShownPhoto photo({1000, 1500});
  const LongRect frameBefore = photo.window.GetFrame();
  const LongPoint pointer = {100, 380};
  const auto underPointer = [&] {
    return photo.view.GetZoom().ViewToImagePoint(photo.view.WindowToLocalPoint(pointer));
  };
  const LongPoint aim = underPointer();

  // Out first: the small photo cannot keep the place under the pointer, but the way back finds it again.
  for (const int notches : {-4, 4, 1, 1, 3, 30}) {
    Play(Script().Wheel(Spot(photo.window.PlatformWindow(), pointer), notches, {.control = true}));
    // Below actual size one pixel of the view stands for a block of the image, which is too coarse
    // to compare places.
    if (photo.view.Magnification() > 0) {
      EXPECT_EQ(underPointer(), aim);
    }
  }
  EXPECT_EQ(photo.view.Magnification(), kMaxMagnification);
  EXPECT_EQ(photo.window.GetFrame(), frameBefore);
  EXPECT_TRUE(photo.IsOnScreen());
}

TEST_F(ImageViewTest, WheelAndKeysScroll) {
  ShownPhoto photo({1000, 1500});
  photo.view.SetMagnification(1, WindowSizing::kKeep);
  TScroller& scroller = photo.window.Scroller();
  scroller.SetTranslation({});
  const Spot spot(photo.window.PlatformWindow(), {100, 100});

  Play(Script().Wheel(spot, -1).Wheel(spot, -2, {.shift = true}).Press(Key::kDown).Press(Key::kLeft));
  // A notch scrolls by 96 pixels, sideways with Shift. Down adds 32 to the one vertical notch,
  // which gives 128, and Left takes 32 from the two sideways ones, which gives 160.
  EXPECT_EQ(scroller.Translation(), LongPoint({96 + 32, 192 - 32}));
  Play(Script().Press(Key::kEnd).Press(Key::kHome, {.shift = true}).Press(Key::kPageUp));
  EXPECT_EQ(scroller.Translation(), LongPoint({scroller.MaximumTranslation().v - scroller.Size().v + 32, 0}));

  scroller.SetTranslation({});
  const platform::Modifiers shift = {.shift = true};
  Play(Script().Press(Key::kPageDown, shift).Press(Key::kPageDown, shift).Press(Key::kPageUp, shift));
  // Two short steps down and one up leave one: (1000 + 16) / 32 is 31, the same as 1000 / 32.
  EXPECT_EQ(scroller.Translation(), LongPoint({1000 / 32, 0}));
  EXPECT_TRUE(photo.IsOnScreen());
}

TEST_F(ImageViewTest, WhatAPaintHasNoTimeForIsDrawnAtIdle) {
  ShownPhoto photo({2900, 2900});
  // Each look at the clock finds 1000 ticks gone, so a paint soon runs out of time. The clock is
  // exchanged once the photo is open, and the new image is then painted by it.
  GetServices().ticks = [now = int64_t{0}]() mutable { return now += 1000; };
  photo.Replace({2900, 2900}, 7);
  photo.view.UpdateNow();
  // Has to be asked before IsOnScreen(), which expects the finished picture.
  EXPECT_TRUE(photo.view.HasPendingArea());
  EXPECT_TRUE(IsImageDrawingPending());
  EXPECT_TRUE(photo.IsOnScreen());
}

}  // namespace
