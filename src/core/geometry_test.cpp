/*
 * Pins down the rectangle and region arithmetic at its edges: touching, empty and far-off shapes.
 * The rectangle tests compare against one fixed square, and the region tests build on it and check
 * that different ways to make a shape give equal regions.
 */
#include <gtest/gtest.h>

#include "core/region.h"
#include "testing/printers.h"

namespace {

constexpr LongRect kSquare{0, 0, 10, 10};

TEST(Rect, TheTwoIntersectionsDifferWhereRectanglesTouch) {
  const struct {
    LongRect other, kept, cleared;
  } cases[] = {
      {{5, 5, 20, 20}, {5, 5, 10, 10}, {5, 5, 10, 10}},
      {{0, 10, 10, 20}, {0, 10, 10, 10}, {}},
      {{0, 11, 10, 20}, {}, {}},
  };
  for (const auto& [other, kept, cleared] : cases) {
    // For the square that only touches at 10, Intersect keeps the flat {0, 10, 10, 10}, while
    // IntersectLongRects gives all zeros.
    EXPECT_EQ(kSquare.Intersect(other), kept);
    EXPECT_EQ(IntersectLongRects(kSquare, other), cleared);
  }
}

TEST(Rect, Edges) {
  EXPECT_TRUE(kSquare.ContainsPoint({9, 9}));
  EXPECT_FALSE(kSquare.ContainsPoint({10, 5}));
  EXPECT_TRUE(kSquare.ContainsRect(kSquare));
  EXPECT_FALSE(kSquare.ContainsRect({0, 0, 11, 10}));
  // Pinning may land on the far edge, 10, although ContainsPoint excludes it.
  EXPECT_EQ(kSquare.Pin({20, -3}), (LongPoint{10, 0}));
  EXPECT_EQ(LongRect{}.Union({5, 5, 10, 10}), kSquare);
  EXPECT_EQ(ToShortRect({-40000, 0, 40000, 5}), (ShortRect{-32768, 0, 32767, 5}));
}

TEST(Region, AFrameFarFromTheOrigin) {
  constexpr LongPoint kFar{480000, -480000};
  // The difference is a ring two units wide, so its hole is {2, 2, 8, 8} before the move.
  const Region frame = (Region(kSquare) - kSquare.InsetByPoint({2, 2})).MovedBy(kFar);
  EXPECT_EQ(frame.Bounds(), kSquare + kFar);
  EXPECT_FALSE(frame.IsRectangular());
  EXPECT_TRUE(frame.ContainsPoint(kFar + LongPoint{1, 5}));
  EXPECT_FALSE(frame.Overlaps(LongRect{2, 2, 8, 8} + kFar));
  EXPECT_EQ(Region(frame.Rects()), frame);
  EXPECT_EQ(frame | (LongRect{2, 2, 8, 8} + kFar), Region(kSquare + kFar));
}

TEST(Region, AllEmptyRegionsAreTheSame) {
  for (const Region& empty :
       {Region(LongRect{5, 5, 2, 2}), Region(kSquare) & LongRect{20, 20, 30, 30}, Region().MovedBy({7, 7})}) {
    EXPECT_EQ(empty, Region());
    EXPECT_EQ(empty.Bounds(), LongRect{});
    EXPECT_TRUE(empty.Rects().empty());
  }
}

}  // namespace
