/*
 * Checks outlines, masks, coverage, curve flattening and curve fitting on small cases that can be
 * worked out by hand. RowsOf turns a mask into text, so that a failure shows the picture.
 * CoverageOf resolves an EdgeBuffer before reading it, so it comes after the outlines are added
 * and before IsAllInside. Points are in subpixels, 32 to a pixel, with the vertical coordinate
 * first.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <numeric>

#include "foundation/geometry/real_geometry.h"
#include "foundation/geometry/subpixel.h"
#include "graphics/paths/curve_fitting.h"
#include "graphics/paths/curves.h"
#include "graphics/ports/offscreen_port.h"

namespace {

using testing::ElementsAre;
using Polyline = std::vector<LongPoint>;

constexpr LongPoint MiddleOf(int v, int h) {
  return ToSubpixel(LongPoint{v, h}) + LongPoint{16, 16};
}

std::vector<std::string> RowsOf(const MaskPort& port) {
  std::vector<std::string> rows;
  for (int v = port.Bounds().top; v < port.Bounds().bottom; ++v) {
    rows.emplace_back();
    for (int h = port.Bounds().left; h < port.Bounds().right; ++h)
      rows.back() += port.IsSet({v, h}) ? '#' : '.';
  }
  return rows;
}

std::vector<uint8_t> CoverageOf(EdgeBuffer& edges, const LongRect& pixels,
                                FillRule rule = FillRule::kNonZero) {
  edges.ResolveEdgeCrossings(rule);
  // Must start at zero, since the counts are added to it.
  std::vector<uint8_t> coverage(pixels.Height() * pixels.Width());
  edges.AccumulateEdgeCoverage(coverage.data(), pixels.Width(), pixels);
  return coverage;
}

TEST(PathsTest, OutlinesAreThinAndTheSameInParts) {
  const Polyline triangle{MiddleOf(-1, -3), MiddleOf(1, 3), MiddleOf(3, -3), MiddleOf(-1, -3)};
  MaskPort whole({-1, -3, 4, 5});
  FramePolyline(whole, whole.Bounds(), triangle);
  EXPECT_THAT(RowsOf(whole), ElementsAre("##......", "#.###...", "#....##.", "#.###...", "##......"));

  MaskPort parts(whole.Bounds());
  // The three clips share no pixel and cut the sides between their ends, by row and by column.
  for (const LongRect& clip : {LongRect{-9, -9, 1, 9}, {1, -9, 9, 0}, {1, 0, 9, 9}})
    FramePolyline(parts, clip, triangle);
  EXPECT_EQ(RowsOf(parts), RowsOf(whole));
}

TEST(PathsTest, ALonePointShowsOnlyNearTheMiddleOfAPixel) {
  MaskPort port({0, 0, 1, 3}, {-2, -2});
  FramePolyline(port, port.Bounds(), Polyline{{32, 32}});
  // Halved, the point is {2, 66}, in pixel {0, 2} but 14 subpixels from its middle on each axis.
  // That makes 28, more than the half pixel of 16, so no dot appears.
  FramePolyline(port, port.Bounds(), Polyline{{4, 132}});
  EXPECT_THAT(RowsOf(port), ElementsAre("#.."));
}

TEST(PathsTest, MarkersAndCombinations) {
  MaskPort port({0, 5, 3, 15});
  FramePolyline(port, port.Bounds(), Polyline{MiddleOf(1, 0), MiddleOf(1, 30)});
  // The marker's corner falls on {-1, 6}, so its empty top row is clipped away. Its mask clears
  // columns 8 to 10 of the line in row 1.
  StampMarker(port, MiddleOf(2, 9), kHollowMarker);
  EXPECT_THAT(RowsOf(port), ElementsAre("..#####...", "###...####", "..#...#..."));

  MaskPort other({0, 0, 1, 9});
  // Row 1 of the port lands in row 0, one column to the left: columns 5 to 7 become 4 to 6.
  PaintBitmapIntoMaskPort(other, port.Bitmap(), {}, {-1, -1});
  EXPECT_THAT(RowsOf(other), ElementsAre("....###.."));
  port.CombineWith(other.Bitmap(), port.Bounds(), MaskPort::Combine::kXor);
  // The pattern counts from column 0, so 0xAA keeps even columns: 6 and 12 stay, while 7, 11 and
  // 13 go. Columns 5 and 14 lie outside the rectangle.
  port.AndRectWithPattern({1, 6, 2, 14}, {0, 0xAA});
  port.ClearRect({2, 8, 3, 99});
  EXPECT_THAT(RowsOf(port), ElementsAre("#######...", "##.....#.#", "..#......."));

  OffscreenPort screen(port.Bounds());
  TransferMaskPort(port, port.Bounds(), screen);
  // Content() counts from the image's corner, so this is column 7 of the mask, the one bit left in
  // row 2.
  EXPECT_EQ(screen.Content().At({2, 2}), platform::kWhitePixel);
  EXPECT_EQ(screen.Content().At({2, 3}), platform::kBlackPixel);
  TransferMaskPort(port, port.Bounds(), screen);
  EXPECT_EQ(screen.Content().At({2, 2}), platform::kBlackPixel);
}

TEST(PathsTest, CoverageCountsSamplesAlsoOfWhatStartsOutside) {
  const LongRect pixels{0, 0, 2, 4};
  EdgeBuffer edges(pixels, {4, 4});
  // Reaches down 1.5 pixels and across 2.5, so pixel {1, 2} has 2 x 2 of its 16 samples inside.
  edges.AddPolygonCrossings(Polyline{{-99, -99}, {-99, 80}, {48, 80}, {48, -99}, {-99, -99}});
  EXPECT_THAT(CoverageOf(edges, pixels), ElementsAre(16, 16, 8, 0, 8, 8, 4, 0));
  EXPECT_EQ(edges.IsAllInside({0, 0, 1, 2}), true);
  EXPECT_EQ(edges.IsAllInside({0, 3, 2, 4}), false);
  EXPECT_EQ(edges.IsAllInside({0, 0, 2, 2}), std::nullopt);
  EXPECT_EQ(edges.IsAllInside({0, 0, 1, 3}), std::nullopt);
}

TEST(PathsTest, TheFillRuleDecidesTheMiddleOfAStar) {
  // The outline winds twice around the middle, which is inside by kNonZero and outside by
  // kEvenOdd.
  const Polyline star{{-320, 0}, {260, 190}, {-100, -300}, {-100, 300}, {260, -190}, {-320, 0}};
  for (const FillRule rule : {FillRule::kEvenOdd, FillRule::kNonZero}) {
    EdgeBuffer edges({-10, -10, 10, 10}, {1, 1});
    edges.AddPolygonCrossings(star);
    EXPECT_THAT(CoverageOf(edges, {0, 0, 1, 1}, rule), ElementsAre(rule == FillRule::kNonZero));
    // These pixels lie in the star's upper point, which is wound once and so is inside by either
    // rule.
    EXPECT_EQ(edges.IsAllInside({-5, -1, -4, 1}), true);
  }
}

TEST(PathsTest, CurvesAreFlattenedOnlyWhereItShows) {
  const auto flattened = [](const CubicSegment& curve, const LongRect& clip) {
    Polyline points;
    FlattenCurve(curve, clip, points);
    return points.size();
  };
  const CubicSegment bow{{{0, 0}, {0, 900000}, {100000, 1000000}, {1000000, 1000000}}};
  const LongRect everything{0, 0, 1000000, 1000000};
  EXPECT_EQ(flattened({{{0, 0}, {320, 320}, {640, 640}, {96000, 96000}}}, everything), 1u);
  // The rectangle lies above the curve, so even a strong bend needs just one point.
  EXPECT_EQ(flattened(bow, {-99, 0, -9, 99}), 1u);
  EXPECT_THAT(flattened(bow, everything), testing::AllOf(testing::Gt(64u), testing::Le(128u)));

  // Both ends lie above the rectangle. The area is 0.6 of the handles' square.
  const CubicSegment arch{{{-1, 0}, {1280, 0}, {1280, 1280}, {-1, 1280}}};
  const LongRect pixels{0, 0, 40, 40};
  EdgeBuffer edges(pixels, {4, 4});
  AddCurveEdges(edges, arch);
  const std::vector<uint8_t> coverage = CoverageOf(edges, pixels);
  EXPECT_NEAR(std::accumulate(coverage.begin(), coverage.end(), 0) / 16.0, 960, 15);

  MaskPort port({20, 0, 40, 40});
  FrameCurve(port, port.Bounds(), arch);
  // Halfway, the curve is at about {960, 640}, just above row 30 and in column 20.
  EXPECT_TRUE(port.IsSet({29, 20}));
}

TEST(PathsTest, FittingFindsSmoothCurvesAndKeepsCorners) {
  constexpr double kRadius = 3200;
  Polyline circle;
  for (int i = 0; i <= 200; ++i) {
    circle.push_back(Round(
        RealPoint{std::sin(i * std::numbers::pi / 100), std::cos(i * std::numbers::pi / 100)} * kRadius));
  }
  const std::vector<FittedCurve> curves = FitCurvesToOutline(circle, IntToFixed(32));
  EXPECT_LE(curves.size(), 8u);
  LongPoint end = circle.front();
  for (const FittedCurve& fitted : curves) {
    EXPECT_EQ(std::exchange(end, fitted.curve[3]), fitted.curve[0]);
    EXPECT_TRUE(fitted.startsSmoothly && fitted.endsSmoothly);
    // Looks a third of the way along, since matching ends would not show that the curve bulges
    // like the circle.
    EXPECT_NEAR(Length(ToRealPoint(SplitCubicAt(fitted.curve, kFractionOne / 3).first[3])), kRadius, 32);
  }
  EXPECT_EQ(end, circle.back());

  const std::vector<FittedCurve> square =
      FitCurvesToOutline(Polyline{{0, 0}, {0, 960}, {960, 960}, {960, 0}, {0, 0}}, IntToFixed(16));
  for (const FittedCurve& fitted : square) EXPECT_FALSE(fitted.startsSmoothly || fitted.endsSmoothly);
  // With two points the handles lie at thirds of the line.
  EXPECT_THAT(FitCurvesToOutline(Polyline{{0, 0}, {30, 60}}, kFixedOne)[0].curve,
              ElementsAre(LongPoint{0, 0}, LongPoint{10, 20}, LongPoint{20, 40}, LongPoint{30, 60}));
}

}  // namespace
