/*
 * Checks a line with one arrowhead point by point, and that a line without length collapses to a
 * single point.
 */
#include "paint/tools/line_outline.h"

#include <gmock/gmock.h>

#include "foundation/geometry/subpixel.h"
#include "testing/printers.h"

namespace {

TEST(LineOutlineTest, AnArrowheadHasItsWidthLengthAndHollow) {
  const LineStyle style = {.width = 320, .start = {320, 0}, .end = {1600, 3200}, .concavity = 25};
  std::vector<LongPoint> pixels;
  for (const LongPoint point : OutlineOfLine({}, ToSubpixel(LongPoint{0, 300}), style)) {
    pixels.push_back(FromSubpixel(point));
  }
  // The neck lies 2560 subpixels, or 80 pixels, before the tip, so it is at 300 - 80 = 220.
  const std::vector<LongPoint> expected = {{0, 0},   {5, 0},     {5, 0},    {5, 220}, {25, 200},
                                           {0, 300}, {-25, 200}, {-5, 220}, {-5, 0},  {-5, 0}};
  EXPECT_EQ(pixels, expected);
  EXPECT_THAT(OutlineOfLine({7, 9}, {7, 9}, style), testing::Each(LongPoint{7, 9}));
}

}  // namespace
