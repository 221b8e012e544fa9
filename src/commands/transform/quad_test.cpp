/*
 * Checks dragging and pixel mapping by their results on small, known shapes. The dragging tests
 * compare rounded corners with hand-worked ones and push a corner to where the shape would fold.
 * The mapping tests fill a buffer with known values, map it through the transfer function they
 * get, and read pixels back from the destination.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "commands/transform/pixel_mapping.h"
#include "commands/transform/quad_dragging.h"
#include "pixels/testing/test_pixels.h"
#include "testing/printers.h"

namespace {

// 100 high and 200 wide. Points are written {v, h}, so corner 1 is {0, 200} and corner 3 is {100,
// 0}.
const RealQuad kBox = QuadFromRect({0, 0, 100, 200});

Quad CornersOf(const LongRect& rect) {
  return RoundQuad(QuadFromRect(rect));
}

TEST(QuadDragging, EachHandleDoesItsOwnThing) {
  constexpr QuadDragRules kConstrained = {.constrained = true};
  constexpr QuadDragRules kAboutCentre = {.aboutCentre = true};
  const struct {
    const char* name;
    RealQuad result;
    Quad expected;
  } cases[] = {
      {"corner", ScaleFromCorner(kBox, 2, {10, 50}, {}), CornersOf({0, 0, 110, 250})},
      {"in proportion", ScaleFromCorner(kBox, 2, {0, 50}, kConstrained), CornersOf({0, 0, 120, 240})},
      {"about the centre", ScaleFromCorner(kBox, 0, {10, 20}, kAboutCentre), CornersOf({10, 20, 90, 180})},
      {"edge", ScaleFromEdge(kBox, 1, {33, 40}, {}), CornersOf({0, 0, 100, 240})},
      {"both edges", ScaleFromEdge(kBox, 0, {10, 7}, kAboutCentre), CornersOf({10, 0, 90, 200})},
      {"skew", MoveEdge(kBox, 0, {9, 30}, kConstrained), {{{0, 30}, {0, 230}, {100, 200}, {100, 0}}}},
      {"distort", DistortCorner(kBox, 1, {20, -30}), {{{0, 0}, {20, 170}, {100, 200}, {100, 0}}}},
      {"perspective",
       DragPerspective(kBox, 0, {0, 30}, Orientation::kHorizontal),
       {{{0, 30}, {0, 170}, {100, 200}, {100, 0}}}},
      {"as far as it goes",
       DragPerspective(kBox, 2, {-500, 5}, Orientation::kVertical),
       {{{0, 0}, {49, 205}, {51, 205}, {100, 0}}}},
      {"turn in steps",
       TurnBetween(kBox, {50, 200}, {150, 105}, kConstrained),
       {{{-50, 150}, {150, 150}, {150, 50}, {-50, 50}}}},
  };
  for (const auto& [name, result, expected] : cases) EXPECT_EQ(RoundQuad(result), expected) << name;
}

TEST(QuadDragging, ACornerStopsBeforeItFoldsThePicture) {
  // These take corner 0 across the diagonal, below the bottom edge and beyond the right edge.
  for (const RealPoint delta : {RealPoint{90, 190}, {150, -20}, {-30, 260}}) {
    EXPECT_TRUE(IsQuadConvex(RoundQuad(DistortCorner(kBox, 0, delta)))) << delta.v;
  }
  // The largest side itself is still allowed.
  EXPECT_FALSE(IsQuadTooLarge(QuadFromRect({0, 0, 10, 30000})));
  EXPECT_TRUE(IsQuadTooLarge(QuadFromRect({0, 0, 10, 30001})));
}

TEST(PixelMapping, EveryFlipAndQuarterTurnTakesTheCornersPixelsToTheirCorners) {
  // 7 high and 10 wide, and away from the origin, so that swapped sides or a forgotten offset show
  // up. A quarter turn about its centre puts corners on halves, which also puts the rounding to
  // use.
  constexpr LongRect kSource = {-3, 2, 4, 12};
  const PixelBufferRef from = NewBufferOf(kSource, Noise(1));
  // Corners lie on the edges between pixels. Taking one off the bottom and right turns {4, 12}
  // into {3, 11}, the last pixel inside.
  const Quad sourcePixels = CornersOf(kSource.MinusSides({0, 0, 1, 1}));
  for (int way = 0; way < 8; ++way) {
    // Ways 0 to 3 only turn, 4 to 7 mirror first. The turns of 4 to 7 include a full one, which
    // changes nothing.
    const RealQuad corners =
        TurnedQuad(FlippedQuad(QuadFromRect(kSource), {.horizontal = way >= 4}), way * std::numbers::pi / 2);
    const PixelMapping mapping = MappingOntoQuad(kSource, corners);
    // Exact values can be compared only if no pixels were mixed.
    ASSERT_FALSE(mapping.mixesPixels) << way;
    const PixelBufferRef to = NewPixelBuffer(mapping.destination);
    mapping.transfer(*from, *to, {});
    for (int corner = 0; corner < 4; ++corner) {
      // Pinning pulls a corner on the bottom or right edge back to the pixel beside it.
      const LongPoint pixel = mapping.destination.MinusSides({0, 0, 1, 1}).Pin(RoundQuad(corners)[corner]);
      EXPECT_EQ(to->GetPixel(pixel), from->GetPixel(sourcePixels[corner])) << way << " " << corner;
    }
  }
}

TEST(PixelMapping, WhatIsTurnedAndMadeMuchSmallerLosesNoPixel) {
  constexpr LongRect kSource = {0, 0, 400, 400};
  // One column in five is 255, and the square shrinks to a fifth. Picking single pixels would give
  // 0 or 255; averaging gives about 51.
  const PixelBufferRef stripes = NewBufferOf(kSource, [](LongPoint at) { return at.h % 5 == 0 ? 255 : 0; });
  const PixelMapping mapping = MappingOntoQuad(kSource, TurnedQuad(QuadFromRect({0, 0, 80, 80}), 0.2));
  const PixelBufferRef small = NewPixelBuffer(mapping.destination);
  mapping.transfer(*stripes, *small, {Interpolation::kCubic, 0});
  // The middle 40 by 40 pixels lie well inside the turned square, so its edges play no part.
  for (int32_t v = 20; v < 60; ++v) {
    for (int32_t h = 20; h < 60; ++h) EXPECT_NEAR(small->GetPixel({v, h}), 255 / 5, 20);
  }
}

}  // namespace
