/*
 * Checks rounding, rectangles, matrices and cubic curves against results worked out by hand.
 * Points are written v before h, and rectangles as top, left, bottom, right. Most cases sit on a
 * boundary, such as a half, a negative coordinate, a missing overlap or parallel handles, where a
 * small change of a formula shows first.
 */
#include "codes/foundation/geometry.h"

#include <gtest/gtest.h>

#include "foundation/geometry/cubic_curves.h"
#include "foundation/geometry/real_geometry.h"
#include "foundation/geometry/subpixel.h"
#include "testing/expect_failure.h"
#include "testing/printers.h"

namespace {

TEST(Subpixels, RoundAlikeOnBothSidesOfZero) {
  // Half a pixel is 16: -16 + 16 shifts down to 0, while -17 + 16 = -1 shifts down to -1.
  EXPECT_EQ(FromSubpixel({-16, -17}), (LongPoint{0, -1}));
  EXPECT_EQ(FromSubpixelOutward({-1, 32, 1, 64}), (LongRect{-1, 1, 1, 2}));
  EXPECT_EQ(ToSubpixel(LongRect{-1, 0, 2, 3}), (LongRect{-32, 0, 64, 96}));
  // A factor of -2 halves. The rectangle grows outward from 1.5 to 2 on each side, while the point
  // below is cut toward zero, from -1.75 to -1.
  EXPECT_EQ(ZoomPair(LongRect{-3, -3, 3, 3}, {-2, -2}), (LongRect{-2, -2, 2, 2}));
  EXPECT_EQ(ZoomPair(LongPoint{-3, -7}, {2, -4}), (LongPoint{-6, -1}));
}

TEST(RealGeometry, RoundsAndIntersects) {
  EXPECT_EQ(Round({-1.5, 2.5}), (LongPoint{-2, 3}));
  EXPECT_EQ(RoundQuadCorner({3, 0}, {1.5, 1.2}, {0, 1}), (LongPoint{1, 2}));
  // The v of 1.5 equals its predecessor and so takes the nearest, halves up; the h is beyond 32
  // bits and saturates.
  EXPECT_EQ(RoundQuadCorner({1.5, 0}, {1.5, 1e12}, {0, 0}), (LongPoint{2, 0x7FFFFFFF}));
  EXPECT_EQ(IntersectRealRects({0, 5, 2, 7}, {4, 0, 6, 9}), (RealRect{4, 5, 4, 5}));
}

TEST(RealGeometry, FindsWhereALineLeavesARectangle) {
  const std::pair<LongPoint, LongPoint> cases[] = {
      {{5, 20}, {5, 10}}, {{20, 5}, {10, 5}}, {{20, 20}, {10, 10}}, {{3, 4}, {0, 2}}, {{6, 1}, {6, 0}}};
  // Toward {3, 4} the way is {-5, -2.5}, which rounds to {-5, -3} and so ends at {0, 2}.
  for (const auto& [toward, edge] : cases) EXPECT_EQ(EdgePointToward({5, 5}, toward, {0, 0, 10, 10}), edge);
}

TEST(AffineMatrix, MapsOneRectangleOntoAnother) {
  const AffineMatrix map = AffineMatrix::MapRectToRect({2, 4, 12, 24}, {100, 200, 110, 240});
  EXPECT_EQ(map.Apply({2, 4}), (RealPoint{100, 200}));
  EXPECT_EQ(map.Apply({12, 24}), (RealPoint{110, 240}));

  const AffineMatrix skew{1, 2, 3, 4, 5, 6};
  EXPECT_EQ(skew.Concat(skew).Apply({7, 8}), skew.Apply(skew.Apply({7, 8})));
  EXPECT_EQ(FailureCodeOf([] { AffineMatrix::MapRectToRect({5, 0, 5, 9}, {}); }), kErrEmptySourceRect);
}

constexpr CubicSegment kArch = {{{0, 0}, {800, 0}, {800, 1600}, {0, 1600}}};

TEST(CubicCurves, AreCutWhereTheyTurnBack) {
  const std::vector<LongPoint> chain = {{0, 0},       {800, 0},      {800, 1600}, {0, 1600},
                                        {3000, 2000}, {-3000, 2400}, {0, 2800}};
  // The h values never fall in either segment, so nothing is cut.
  EXPECT_EQ(SplitCurvesAtExtrema(chain, Orientation::kHorizontal), chain);

  const std::vector<LongPoint> cut = SplitCurvesAtExtrema(chain, Orientation::kVertical);
  std::vector<int> ends;
  for (size_t i = 0; i < cut.size(); i += 3) ends.push_back(cut[i].v);
  // The arch peaks half-way at 3/4 of 800, which is 600. The second segment swings both ways and
  // is cut twice, at 866 and -866.
  EXPECT_EQ(ends, (std::vector{0, 600, 0, 866, -866, 0}));
}

TEST(CubicCurves, KnowTheirNearestPoint) {
  const CubicSegment straight = {{{0, 0}, {0, 100}, {0, 200}, {0, 300}}};
  EXPECT_EQ(NearestPointOnCurve(straight, {0, 500}), kFractionOne);
  EXPECT_EQ(NearestPointOnCurve(straight, {0, 0}), 0);
  // The control points are evenly spaced, so the place is simply h / 300, here 75 / 300.
  EXPECT_NEAR(FractionToReal(NearestPointOnCurve(straight, {40, 75})), 0.25, 1e-8);
  EXPECT_NEAR(FractionToReal(NearestPointOnCurve(kArch, {900, 800})), 0.5, 1e-8);
  EXPECT_EQ(NearestPointOnCurve(kArch, {-500, 800}), 0) << "both ends are equally near";
}

TEST(CubicCurves, FollowADragOfTheirMiddle) {
  const auto middle = [](const CubicSegment& curve) {
    // The second part begins at the cut, which is the middle of the curve.
    return SplitCubicAt(curve, kFractionOne / 2).second[0];
  };
  const CubicSegment corner = {{{0, 0}, {800, 0}, {1600, 800}, {1600, 1600}}};
  const CubicSegment dragged = ReshapeCurveAtMidpoint(corner, {90, -30});
  // The drag times 8/3 is {240, -80}. The handles {800, 0} and {0, -800} take one part each and
  // become {1040, 0} and {0, -880}.
  EXPECT_EQ(dragged, (CubicSegment{{{0, 0}, {1040, 0}, {1600, 720}, {1600, 1600}}}));
  EXPECT_EQ(middle(dragged) - middle(corner), (LongPoint{90, -30}));

  // Both handles are {800, 0}. Dragged they would be {-300, 400}, of length 500 and pointing
  // backward, so each becomes {-500, 0}.
  EXPECT_EQ(ReshapeCurveAtMidpoint(kArch, {-1100, 400}),
            (CubicSegment{{{0, 0}, {-500, 0}, {-500, 1600}, {0, 1600}}}))
      << "parallel handles only change their length";
}

}  // namespace
