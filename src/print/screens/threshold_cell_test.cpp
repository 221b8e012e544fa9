/*
 * Checks what a user of the tiles relies on, such as full cover, even greys, held sizes and
 * mirrored angles, without comparing to stored tiles.
 */
#include "print/screens/threshold_cell.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "document/print_records/halftone_screen.h"

namespace {

ThresholdCell CellOf(double degrees, double size, DotShape shape = DotShape::kRound) {
  return BuildThresholdCell({.angle = RealToFixed(degrees), .shape = shape, .spotFunction = {}},
                            RealToFixed(size));
}

TEST(ThresholdCell, EveryPixelIsFilledAndEveryGreyGetsItsShareOfBlack) {
  for (int shape = 0; shape <= int(DotShape::kCross); ++shape) {
    for (const double degrees : {-180.0, -100.0, -45.0, 0.0, 15.0, 45.0, 108.4}) {
      for (const double size : {0.5, 2.82, 5.66, 10.0, 17.0}) {
        SCOPED_TRACE(testing::Message() << shape << " at " << degrees << ", size " << size);
        const ThresholdCell cell = CellOf(degrees, size, DotShape(shape));
        ASSERT_LE(cell.side, 256);
        // Thresholds start at 1, so a 0 is a pixel that no cell has reached.
        EXPECT_EQ(std::ranges::count(cell.thresholds, 0), 0);
        for (const int grey : {40, 128, 230}) {
          const auto below = std::ranges::count_if(cell.thresholds, [&](int value) { return value <= grey; });
          EXPECT_NEAR(255.0 * below / std::ssize(cell.thresholds), grey, 4);
        }
      }
    }
  }
}

TEST(ThresholdCell, SizesAreHeldAndSmallCellsShareTheirLevels) {
  EXPECT_EQ(CellOf(0, 0.1).thresholds, CellOf(0, 1).thresholds);
  EXPECT_EQ(CellOf(0, 500).side, 64);
  // 225 pixels are enough for 200 levels, so one cell fills the tile. With 100, two cells take
  // turns, and 2 by 2 cells are 20 wide. At 45 degrees the cell's side goes 7 along and 7 across,
  // and four take turns, which gives 28.
  EXPECT_EQ(CellOf(0, 15).side, 15);
  EXPECT_EQ(CellOf(0, 10).side, 20);
  EXPECT_EQ(CellOf(45, 7 * 1.41).side, 28);
}

TEST(ThresholdCell, OppositeAnglesAreMirrorImages) {
  const ThresholdCell left = CellOf(-45, 8, DotShape::kEllipse);
  const ThresholdCell right = CellOf(45, 8, DotShape::kEllipse);
  // The angle -45 is folded to 45 with a vertical flip alone, so reversing the rows gives the
  // other tile.
  const ConstPlane mirrored = left.View().thresholds.UpsideDown(left.side);
  for (LongPoint at; at.v < left.side; ++at.v) {
    for (at.h = 0; at.h < left.side; ++at.h) ASSERT_EQ(mirrored[at], right.View().thresholds[at]);
  }
}

TEST(ThresholdCell, LinesRunAtTheScreensAngle) {
  const auto spreadOfFirstRow = [](double degrees) {
    const ThresholdCell cell = CellOf(degrees, 16, DotShape::kLine);
    const auto [least, most] = std::ranges::minmax(std::span(cell.thresholds).first(cell.side));
    return most - least;
  };
  // Along the lines a row stays at nearly one level; across them it passes through nearly all.
  EXPECT_LT(spreadOfFirstRow(0), 35);
  EXPECT_GT(spreadOfFirstRow(90), 220);
}

}  // namespace
