/*
 * Checks with worked numbers that scaling and aligning keep their rounding direction below zero,
 * and how an oversized rectangle is moved.
 */
#include "foundation/coordinates.h"

#include <gmock/gmock.h>

#include "testing/printers.h"

namespace {

TEST(CoordinatesTest, RoundTheSameWayOnBothSidesOfZero) {
  EXPECT_EQ(ZoomScaleUp(-5, -2, Rounding::kDown), -3);
  EXPECT_EQ(ZoomScaleUp(-5, -2, Rounding::kUp), -2);
  EXPECT_EQ(ZoomScaleDown(5, 2, Rounding::kUp), 3);
  EXPECT_EQ(AlignDown(-1, 0, 8), -8);
  EXPECT_EQ(AlignUp(4, 3, 8), 11);
  EXPECT_EQ(ZoomLongRect({-3, 1, 8, 9}, -4), (LongRect{0, 1, 2, 3}));
  EXPECT_EQ(UnzoomLongRect({-3, 1, 8, 9}, 4), (LongRect{-1, 0, 2, 3}));
}

TEST(CoordinatesTest, TheBottomAndRightLimitsWin) {
  // Moves to {0, 0, 10, 120} first, then left by the 20 that stick out.
  EXPECT_EQ(MoveRectInside({-5, -5, 5, 115}, {0, 0, 100, 100}), (LongRect{0, -20, 10, 100}));
}

}  // namespace
