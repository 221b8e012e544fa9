// The figures of the rulers and of the Info palette.

#include <gtest/gtest.h>

#include <cmath>

#include "document/info/info_display.h"
#include "document/view/ruler_scale.h"
#include "document/view/zoom.h"

namespace {

TEST(RulerScaleTest, PixelsAtActualSize) {
  const RulerScale scale = ComputeTickScale(RulerUnit::kPixels, 72, 1, 72);
  // Ticks stand 5 pixels apart and every tenth has a number, so numbers come every 50 pixels.
  EXPECT_EQ(scale, (RulerScale{5, 50, {10, 0, 0, 2, 0, 1}}));
  EXPECT_EQ(scale.TickLength(1), 2);
  EXPECT_EQ(scale.TickLength(-2), 5);
  EXPECT_EQ(scale.TickLength(20), 14);
  // Tick -20 lies 100 pixels before zero, and its number is written without a sign. Tick 21 is no
  // multiple of ten and has none.
  EXPECT_EQ(scale.Label(-20), "100");
  EXPECT_EQ(scale.Label(21), "");
}

TEST(RulerScaleTest, LongNumbersStayWholeAndApart) {
  const RulerScale roomy = ComputeTickScale(RulerUnit::kPixels, 72, 1, 72);
  EXPECT_EQ(roomy.Label(2000), "10000");
  EXPECT_EQ(roomy.Label(2010), "10050");

  // At a third of the size, numbers come every 100 image pixels, only about 33 on the screen. Four
  // digits fit there at each step, but from 10000 on some must be left out: 10100 is blank, and so
  // is 9900 on the negative side, next to 10000.
  const RulerScale tight = ComputeTickScale(RulerUnit::kPixels, 72, 1.0 / 3, 72);
  const std::pair<int, const char*> cases[] = {{97, "9700"}, {100, "10000"}, {101, ""}, {-99, ""}};
  for (const auto& [hundreds, text] : cases) EXPECT_EQ(tight.Label(hundreds * tight.levels[0]), text);
}

TEST(RulerScaleTest, NumbersStandWhereTheyBelongInEveryUnitAtEveryMagnification) {
  // The 0 for pixels is never divided by, as their size on screen is the zoom alone.
  const std::pair<RulerUnit, double> perInch[] = {{RulerUnit::kPixels, 0},
                                                  {RulerUnit::kInches, 1},
                                                  {RulerUnit::kCentimeters, 2.54},
                                                  {RulerUnit::kPoints, 72.27},
                                                  {RulerUnit::kPicas, 72.27 / 12}};
  for (const auto& [unit, unitsPerInch] : perInch) {
    for (const double resolution : {1.5, 72.0, 300.0, 9999.0}) {
      for (int magnification = kMinMagnification; magnification <= kMaxMagnification; ++magnification) {
        for (const double ratio : {1.0, 1.5, 2.0}) {
          const double zoom = Zoom{PinMagnification(magnification), ratio}.ImageToViewReal({1, 1}).h;
          const RulerScale scale = ComputeTickScale(unit, resolution, zoom, 72.27);
          const double labelStep = scale.spacing * scale.levels[0];
          const double unitSize = unit == RulerUnit::kPixels ? zoom : zoom * resolution / unitsPerInch;
          // The space between two numbers, divided by the size of a unit, must be the step the
          // numbers count by. For the scale in the first test that is 5 * 10 / 1 / 50 = 1.
          ASSERT_NEAR(labelStep / unitSize / scale.labelMultiplier, 1, 1e-9)
              << int(unit) << " " << resolution << " " << magnification;
          ASSERT_GE(scale.spacing, 5);
          ASSERT_GE(labelStep, 32);
        }
      }
    }
  }
}

TEST(InfoFiguresTest, PositionsInEveryUnit) {
  // There are 32 subpixels in a pixel. Pixels drop the fraction toward zero, so -16 gives 0 and
  // not -1. At 300 per inch, 450 pixels are 1.5 inches, 3.81 centimetres, 108 points or 9 picas.
  // The last case, 15000 inches, checks that a very long length in points does not overflow.
  const struct {
    int32_t subpixels;
    RulerUnit unit;
    int resolution;
    const char* text;
  } cases[] = {
      {-16, RulerUnit::kPixels, 72, "0"},
      {450 * 32 + 31, RulerUnit::kPixels, 72, "450"},
      {450 * 32, RulerUnit::kInches, 300, "1.500"},
      {-450 * 32, RulerUnit::kCentimeters, 300, "-3.81"},
      {450 * 32, RulerUnit::kPoints, 300, "108.0"},
      {450 * 32, RulerUnit::kPicas, 300, "9.00"},
      {30000 * 32, RulerUnit::kPoints, 2, "1080000.0"},
  };
  for (const auto& [subpixels, unit, resolution, text] : cases) {
    EXPECT_EQ(FormatPosition(subpixels, unit, IntToFixed(resolution)), text);
  }
}

}  // namespace
