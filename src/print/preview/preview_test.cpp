/*
 * Checks the size of the preview's sheet and how the marks around the image give way to each
 * other.
 */
#include <gmock/gmock.h>

#include "document/image/image_properties.h"
#include "print/preview/preview_painter.h"
#include "testing/printers.h"

namespace {

TEST(PreviewTest, TheSheetIsAQuarterOfItsDotsAndAtMost400Pixels) {
  EXPECT_EQ(PreviewPainter::SheetSizeFor({3300, 2550}), (LongPoint{400, 309}));
  EXPECT_EQ(PreviewPainter::SheetSizeFor({792, 612}), (LongPoint{198, 153}));
  // The long side stops at 400, and the short one at 18 instead of 4.
  EXPECT_EQ(PreviewPainter::SheetSizeFor({9000, 100}), (LongPoint{400, 18}));
}

TEST(PreviewTest, MarksMakeRoomForEachOther) {
  ImageProperties properties;
  const auto corners = [&](int32_t width, PageMark::Kind kind) {
    std::vector<LongPoint> found;
    for (const PageMark& mark : PageMarksAround({0, 0, 100, width}, properties, ImageMode::kRGB)) {
      if (mark.kind == kind) found.push_back(mark.rect.TopLeft());
    }
    return found;
  };
  using enum PageMark::Kind;
  using testing::ElementsAre;
  EXPECT_THAT(corners(60, kBar), ElementsAre());

  // The settings build up from here, so the order of the checks counts.
  properties.printSettings.printLabel = properties.printSettings.centerCropMarks = true;
  // A width of 60 is short, so the bar moves from -9 to -17; its left is 30 - 12 = 18.
  EXPECT_THAT(corners(60, kBar), ElementsAre(LongPoint{-17, 18}));
  EXPECT_THAT(corners(140, kBar), ElementsAre(LongPoint{-9, 23}, LongPoint{-9, 93}));
  // A dot's centre lies 6 pixels outside the corner, and the dot begins 3 before that, at -9.
  EXPECT_THAT(corners(60, kDot), ElementsAre(LongPoint{-9, -9}, LongPoint{103, 63}));
  properties.printSettings.emulsionDown = true;
  EXPECT_THAT(corners(60, kDot), ElementsAre(LongPoint{-9, 63}, LongPoint{103, -9}));
}

}  // namespace
