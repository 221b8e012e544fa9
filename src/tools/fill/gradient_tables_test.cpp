/*
 * Checks the ramp and the hue mixing against values worked out by hand.
 */
#include "tools/fill/gradient_tables.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

TEST(GradientTablesTest, TheRampRisesFromEndToEndAndIsHalfWayAtItsMidpoint) {
  const GradientProgress straight = BuildRamp({});
  // At the default midpoint of 50 the curve is a straight line, so every step maps to itself.
  for (int step = 0; step <= rows::kGradientSteps; ++step) ASSERT_EQ(straight[step], step);

  for (const int midpoint : {13, 30, 87}) {
    SCOPED_TRACE(midpoint);
    // The shape is linear here, so the radial offset must have no effect.
    const GradientProgress ramp = BuildRamp({.midpoint = midpoint, .radialOffset = 25});
    EXPECT_TRUE(std::ranges::is_sorted(ramp));
    EXPECT_EQ(ramp[(midpoint * 4096 + 50) / 100], 2048);
    EXPECT_EQ(ramp.back(), 4096);
  }
}

TEST(GradientTablesTest, ARadialOffsetKeepsTheFirstColour) {
  const GradientProgress ramp = BuildRamp({.shape = GradientShape::kRadial, .radialOffset = 25});
  EXPECT_EQ(ramp[1024], 0);
  EXPECT_GT(ramp[1025], 0);

  // An offset of 99 leaves 41 steps for 20 curve pieces, so some pieces have no width.
  const GradientProgress steep =
      BuildRamp({.shape = GradientShape::kRadial, .midpoint = 87, .radialOffset = 99});
  EXPECT_TRUE(std::ranges::is_sorted(steep));
  EXPECT_EQ(steep.back(), 4096);
}

TEST(GradientTablesTest, HuesGoTheWayThatIsAskedFor) {
  const struct {
    GradientKind kind;
    uint16_t first, last, halfWay;
  } cases[] = {
      {GradientKind::kHueUpward, 0x1000, 0x3000, 0x2000},
      {GradientKind::kHueDownward, 0x1000, 0x3000, 0xA000},
      {GradientKind::kHueUpward, 0xE000, 0x4000, 0x1000},
      {GradientKind::kHueDownward, 0x1000, 0x1000, 0x9000},
  };
  // The last two cases cross zero: the third upward, and the fourth downward on a whole turn,
  // where 0x1000 less 0x8000 wraps to 0x9000.
  for (const auto& [kind, first, last, halfWay] : cases) {
    EXPECT_EQ(ColorOnTheWay(kind, {first, 0, 60000}, {last, 1000, 0}, 2048), (HSVColor{halfWay, 500, 30000}));
  }
}

}  // namespace
