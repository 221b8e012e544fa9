/*
 * Checks flips, turns, shears and perspective against results found another way: pixel by pixel
 * from a rule, from a smooth function of the place, or from a transform that is exact. Turned
 * makes a destination of the RotatedSize and fills it, and several tests build on it. Smooth waves
 * serve where values are interpolated and a small difference is allowed, noise where the bytes
 * have to match. The last test repeats one chain of transforms under tighter limits and compares
 * the results.
 */
#include <gtest/gtest.h>
#include <tbb/task_arena.h>

#include <cmath>
#include <numbers>

#include "codes/pixels.h"
#include "core/scope_guard.h"
#include "foundation/geometry/real_geometry.h"
#include "pixels/store/virtual_memory.h"
#include "pixels/testing/test_pixels.h"
#include "pixels/transform/perspective.h"
#include "pixels/transform/resample.h"
#include "pixels/transform/rotate.h"
#include "pixels/transform/shear.h"
#include "testing/expect_failure.h"
#include "testing/printers.h"
#include "testing/temporary_folder.h"

namespace {

constexpr SourceSampling kCubicOnWhite{Interpolation::kCubic, 255};

// Smooth, and different from each of its turns and flips.
double Waves(RealPoint at) {
  // Stays between 30 and 210, so the white fill of 255 cannot be mistaken for picture.
  return 120 + 50 * std::sin(at.h / 23 + 1) + 40 * std::sin(at.v / 31 + at.h / 90);
}

PixelBufferRef NewWaves(const LongRect& bounds) {
  return NewBufferOf(bounds, [&](LongPoint at) {
    // Takes the value at the middle of the pixel, counted from the corner of the buffer, so that
    // bounds elsewhere give the same picture.
    return static_cast<uint8_t>(std::lround(Waves(ToRealPoint(at - bounds.TopLeft()) + RealPoint{0.5, 0.5})));
  });
}

PixelBufferRef Turned(const TPixelBuffer& source, Angle angle, SourceSampling sampling = kCubicOnWhite) {
  // The corner lies off the origin, so a transform that ignored the bounds of its destination
  // would be noticed.
  PixelBufferRef turned =
      NewPixelBuffer(LongRect::At({-7, 11}, RotatedSize(source.Bounds().Size(), angle)), source.Depth());
  RotateChannel(source, *turned, angle, sampling);
  return turned;
}

PixelRule PixelsOf(PixelBufferRef buffer) {
  return [buffer](LongPoint at) { return buffer->GetPixel(at); };
}

TEST(Flip, MovesEveryPixelAtEveryDepth) {
  const LongRect from{-20, 30, 800, 1133};
  for (const int depth : {1, 8, 16}) {
    const PixelRule rule = [&](LongPoint at) -> uint8_t {
      // Columns from 600 on are plain, so the copy meets both noise and an even area.
      const uint8_t value = at.h < 600 ? Noise(1)(at) : 0;
      return depth == 1 && value != 0 ? (value & 1) * 255 : value;
    };
    const PixelBufferRef source = NewBufferOf(from, rule, depth);
    for (int bits = 0; bits < 8; ++bits) {
      const Flips flips{(bits & 1) != 0, (bits & 2) != 0, (bits & 4) != 0};
      const LongRect to = LongRect::At({5, -3}, flips.SizeAfter(from.Size()));
      const PixelBufferRef result = NewPixelBuffer(to, depth);
      CopyFlippedTransposed(*source, *result, flips);
      EXPECT_TRUE(Shows(*result,
                        [&](LongPoint at) {
                          // Goes back from the result to the source: SizeAfter swaps the two
                          // offsets where the flips transpose, and a mirrored side is counted from
                          // its far end. With just a vertical flip, row 0 of the result shows
                          // source row 799.
                          const auto [row, column] = flips.SizeAfter(at - to.TopLeft());
                          return rule({flips.vertical ? from.bottom - 1 - row : from.top + row,
                                       flips.horizontal ? from.right - 1 - column : from.left + column});
                        }))
          << "depth " << depth << ", flips " << bits;
    }
  }
}

TEST(Rotation, SplitsIntoQuarterTurnsAndARest) {
  constexpr Flips kRight{.vertical = true, .transpose = true};
  constexpr Flips kLeft{.horizontal = true, .transpose = true};
  constexpr Flips kHalf{.horizontal = true, .vertical = true};
  // 4500 and 4501 stand on the two sides of a limit, as do 13500 and 13501; 54000 and -35999 first
  // need a full turn taken out.
  const std::pair<Angle, Rotation> cases[] = {
      {0, {}},
      {36000, {}},
      {4500, {{}, 4500}},
      {4501, {kRight, -4499}},
      {13500, {kRight, 4500}},
      {13501, {kHalf, -4499}},
      {-18000, {kHalf, 0}},
      {54000, {kHalf, 0}},
      {-13501, {kHalf, 4499}},
      {27000, {kLeft, 0}},
      {-4501, {kLeft, 4499}},
      {-35999, {{}, 1}},
  };
  for (const auto& [angle, rotation] : cases) EXPECT_EQ(NormalizeRotation(angle), rotation) << angle;
}

TEST(Rotation, KnowsItsSizeAndPlace) {
  EXPECT_EQ(RotatedSize({4000, 6000}, -9000), (LongPoint{6000, 4000}));
  // The exact sides are 4308.5, from 4000 times the cosine and 6000 times the sine of 3 degrees,
  // and 6201.1; both go up to the next whole pixel.
  EXPECT_EQ(RotatedSize({4000, 6000}, 300), (LongPoint{4309, 6202}));
  EXPECT_EQ(RotatedSize({30000, 30000}, 9000), (LongPoint{30000, 30000}));
  EXPECT_EQ(FailureCodeOf([] { RotatedSize({30000, 30000}, 4500); }), kErrImageTooLarge);

  const LongRect square{0, 0, 100, 100};
  // Half the diagonal is 70.7, so the corner at 50 - 70.7 = -20.7 rounds to -21, and a side of
  // 141.4 takes 142 pixels.
  EXPECT_EQ(RotatedRectPlacement(square, square, 4500, Rounding::kUp), (LongRect{-21, -21, 121, 121}));
  EXPECT_EQ(RotatedRectPlacement({0, 0, 10, 20}, square, 9000, Rounding::kDown), (LongRect{0, 90, 20, 100}));
  const LongRect odd{0, 0, 4, 9};
  // The first turn puts the corner at {-2.5, 2.5}, rounded up to {-2, 3}. The second puts it at
  // {0.5, 0.5}, rounded down to {0, 0}; rounding up twice would leave it at {1, 1}.
  const LongRect once = RotatedRectPlacement(odd, odd, 9000, Rounding::kUp);
  EXPECT_EQ(RotatedRectPlacement(once, once, 9000, Rounding::kDown), odd);
}

TEST(Rotation, TurnsClockwiseAboutTheMiddleAndFillsTheCorners) {
  const LongRect from{10, -40, 310, 480};
  const PixelBufferRef source = NewWaves(from);
  for (const Angle angle : {300, -300, 4500, 4501, 9000, 12345, -17000}) {
    const PixelBufferRef turned = Turned(*source, angle);
    const LongRect to = turned->Bounds();
    const double radians = angle * std::numbers::pi / 18000;
    const RealRect whole = RealRect::OfSize(ToRealPoint(from.Size()));
    for (int v = 0; v < to.Height(); v += 7) {
      for (int h = 0; h < to.Width(); h += 7) {
        const RealPoint out = RealPoint{v + 0.5, h + 0.5} - ToRealPoint(to.Size()) * 0.5;
        // The turn backwards, from a place in the result to the place in the source it came from,
        // middle to middle.
        const RealPoint in =
            whole.Size() * 0.5 + RealPoint{out.v * std::cos(radians) - out.h * std::sin(radians),
                                           out.h * std::cos(radians) + out.v * std::sin(radians)};
        const int pixel = turned->GetPixel(to.TopLeft() + LongPoint{v, h});
        // The strip along the edge, where picture and fill mix, is left unchecked.
        if (whole.InsetByPoint({4, 4}).ContainsPoint(in)) {
          ASSERT_NEAR(pixel, Waves(in), 4) << angle << " at " << v << ", " << h;
        } else if (!whole.InsetByPoint({-5, -5}).ContainsPoint(in)) {
          ASSERT_EQ(pixel, 255) << angle << " at " << v << ", " << h;
        }
      }
    }
  }
}

TEST(Rotation, LeavesTheCornersOfABitmapClear) {
  const PixelBufferRef turned = Turned(*NewConstantPixelBuffer({0, 0, 90, 90}, 1, 255), 3000, {.fill = 0});
  EXPECT_EQ(turned->GetPixel(turned->Bounds().TopLeft()), 0);
  EXPECT_EQ(turned->GetPixel({50, 70}), 255);
}

TEST(Shear, PlacesEachLineByItsMiddle) {
  const LongRect from{0, 0, 2, 4};
  const PixelBufferRef source = NewBufferOf(from, [](LongPoint at) { return uint8_t(40 * (at.h + 1)); });
  const PixelBufferRef result = NewPixelBuffer({0, 0, 2, 7});
  // The rows start at 0.5 and 1.5.
  ShearScaleAcross(*source, *result, from, result->Bounds(), {0, 2}, {Interpolation::kLinear, 0});
  constexpr uint8_t kRows[2][7] = {{20, 60, 100, 140, 80, 0, 0}, {0, 20, 60, 100, 140, 80, 0}};
  EXPECT_TRUE(Shows(*result, [&](LongPoint at) { return kRows[at.v][at.h]; }));

  ShearScaleAcross(*source, *result, from, result->Bounds(), {4, 4, -1, -1}, {Interpolation::kNearest});
  // No fill is given, so the last value goes on: columns 5 and 6 repeat the 40.
  constexpr uint8_t kMirrored[7] = {160, 160, 120, 80, 40, 40, 40};
  EXPECT_TRUE(Shows(*result, [&](LongPoint at) { return kMirrored[at.h]; }));
}

TEST(Perspective, IsExactWhereTheCornersOnlyChangePlaces) {
  const LongRect from{3, 4, 203, 304};
  const PixelBufferRef source = NewBufferOf(from, Noise(2));
  for (const Angle angle : {0, 9000, 18000, 27000}) {
    const PixelBufferRef expected = Turned(*source, angle);
    const auto [top, left, bottom, right] = expected->Bounds();
    Quad corners = {{{top, left}, {top, right}, {bottom, right}, {bottom, left}}};
    // The corners are listed clockwise from the top left one. A right turn moves the list on by
    // one, so the top left of the source lands on the top right.
    std::ranges::rotate(corners, corners.begin() + angle / 9000);
    const PixelBufferRef result = NewPixelBuffer(expected->Bounds());
    MapChannelToQuad(*source, *result, corners, {Interpolation::kNearest, 0});
    EXPECT_TRUE(Shows(*result, PixelsOf(expected))) << angle;
  }
}

TEST(Perspective, ForeshortensTheFarSide) {
  const PixelBufferRef source = NewWaves({0, 0, 200, 200});
  const PixelBufferRef result = NewPixelBuffer({0, 0, 300, 400});
  MapChannelToQuad(*source, *result, {{{0, 100}, {0, 300}, {300, 400}, {300, 0}}}, kCubicOnWhite);
  for (int v = 10; v < 290; v += 9) {
    // The top edge is half as long as the bottom one, and so twice as far away.
    const double width = 200 + (v + 0.5) * 200 / 300;
    // The far part is squeezed together: halfway down, where the width is 300, the source is
    // already at 2 - 400 / 300 = 0.67 of its height.
    const double down = 2 - 400 / width;
    for (int h = 0; h < 400; h += 9) {
      const double across = (h + 0.5 - 200) / width + 0.5;
      if (std::abs(across - 0.5) < 0.48) {
        ASSERT_NEAR(result->GetPixel({v, h}), Waves({down * 200, across * 200}), 2) << v << ", " << h;
      } else if (std::abs(across - 0.5) > 0.53) {
        ASSERT_EQ(result->GetPixel({v, h}), 255) << v << ", " << h;
      }
    }
  }
  // Three of the corners lie on the line h = 100, which leaves no true quadrilateral.
  const Quad flat = {{{0, 0}, {0, 100}, {50, 100}, {90, 100}}};
  EXPECT_EQ(FailureCodeOf([&] { MapChannelToQuad(*source, *result, flat, {}); }), kErrFlatQuadrilateral);
}

TEST(Transforms, GiveTheSameBytesOnOneCoreAndWithLittleMemory) {
  const auto turnAndShrink = [] {
    // 93 degrees is a right turn and a rest of 3, so this takes the copy with flips as well as
    // both shears.
    const PixelBufferRef turned = Turned(*NewBufferOf({0, 0, 1500, 2100}, Noise(3)), 9300);
    PixelBufferRef small = NewPixelBuffer({0, 0, 1900, 500});
    ResampleChannel(*turned, *small, turned->Bounds(), small->Bounds(), Interpolation::kCubic);
    return small;
  };
  const PixelBufferRef expected = turnAndShrink();
  EXPECT_TRUE(Shows(*tbb::task_arena(1).execute(turnAndShrink), PixelsOf(expected)));

  const TemporaryFolder scratch;
  // Declared after the folder and so run before the folder goes, as locals are destroyed in
  // reverse order.
  const ScopeExit restore([] { InitVirtualMemory(ConfiguredVirtualMemory()); });
  // The budget is 2097152, while the source alone has 3150000 pixels.
  InitVirtualMemory({.budget = 2 << 20, .scratchFolders = {scratch.Path()}});
  EXPECT_TRUE(Shows(*turnAndShrink(), PixelsOf(expected)));
}

}  // namespace
