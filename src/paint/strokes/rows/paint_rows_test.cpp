/*
 * Checks the row routines on tiny blocks whose results can be worked out by hand. Samples live in
 * vectors that RowOf presents as planes of one row, and a constant noise takes the chance out of
 * the rounding. The expected bytes are exact, so even a change of rounding in a routine can fail a
 * test.
 */
#include <gmock/gmock.h>

#include <vector>

#include "paint/strokes/rows/dab_rows.h"
#include "paint/strokes/rows/patch_rows.h"
#include "paint/strokes/rows/tip_rows.h"

namespace {

using testing::ElementsAre;
using Samples = std::vector<uint8_t>;

constexpr uint8_t kMiddleNoise = 128;
// Both steps are 0, so every position reads the same byte. 128 makes a dithered product round to
// the nearest; its two lowest bits are 0, so ShiftByQuarters rounds down.
constexpr ConstPlane kNoDither = {&kMiddleNoise, 0, 0};

Plane RowOf(Samples& samples) {
  return {samples.data(), std::ssize(samples)};
}

TEST(PaintRowsTest, TheDitheredProductIsRightOnAverageAndExactAtItsEnds) {
  for (const int a : {0, 1, 77, 200, 255}) {
    for (const int b : {0, 3, 128, 255}) {
      int sum = 0;
      for (int noise = 0; noise < 256; ++noise) sum += rows::DitheredProduct(a, b, noise);
      // Over the 256 noises the sum comes to a * b plus the rounded a * b / 255. For 77 x 128 that
      // is 9856 + 39 = 9895.
      EXPECT_EQ(sum, (256 * a * b + 127) / 255) << a << " x " << b;
    }
  }
}

TEST(PaintRowsTest, ATipFallsOffAsABellOrARampAndCanBeTurned) {
  const auto profile = [](const rows::TipGeometry& tip) {
    Samples row(9);
    rows::ComputeTip(tip, kNoDither, RowOf(row), {1, 9});
    return row;
  };
  // The radii are 8 and 4 pixels, and the phase puts the middle on the first sample, so the row
  // reaches 0 at its ninth.
  rows::TipGeometry tip = {.phase = {2, 2}, .radiusA = 32, .radiusB = 16};
  EXPECT_THAT(profile(tip), ElementsAre(255, 231, 173, 106, 54, 22, 8, 2, 0));
  tip.edge = rows::TipEdge::kRamp;
  tip.softness = 32768;
  EXPECT_THAT(profile(tip), ElementsAre(255, 255, 255, 255, 255, 191, 127, 63, 0));
  // A quarter turn lays the short radius along the row, which now ends after 4 pixels.
  std::swap(tip.cosine, tip.sine);
  EXPECT_THAT(profile(tip), ElementsAre(255, 255, 255, 127, 0, 0, 0, 0, 0));
}

TEST(PaintRowsTest, TipsAreShiftedScaledAndLowered) {
  Samples from = {0, 0, 200, 200, 0, 0};
  Samples between(6);
  Samples to(6);
  rows::ShiftByQuarters(RowOf(from), kNoDither, RowOf(to), {1, 5}, 1);
  EXPECT_THAT(to, ElementsAre(0, 50, 200, 150, 0, 0));
  // 12 quarters are the middle of six columns. The 2 is the middle of the single row, which
  // therefore stays in place at either scale.
  rows::ScaleTip(RowOf(from), RowOf(between), RowOf(to), {1, 6}, {2, 12}, 255);
  EXPECT_EQ(to, from);
  rows::ScaleTip(RowOf(from), RowOf(between), RowOf(to), {1, 6}, {2, 12}, 510);
  EXPECT_THAT(to, ElementsAre(50, 151, 200, 200, 150, 49));
  rows::LowerTip(RowOf(to), RowOf(to), {1, 6}, 100);
  EXPECT_THAT(to, ElementsAre(0, 51, 100, 100, 50, 0));
}

TEST(PaintRowsTest, EachWayToLayADab) {
  static constexpr uint8_t kColor = 200;
  static constexpr ConstPlane kColors = {&kColor, 0, 0};
  using rows::DabBlock;
  const struct {
    const char* name;
    void (*lay)(const DabBlock&, Plane);
    Samples expected;
  } cases[] = {
      {"colour", [](const DabBlock& d, Plane to) { rows::LayColor(d, kColor, to); }, {100, 120, 200, 200}},
      {"plane", [](const DabBlock& d, Plane to) { rows::LayPlane(d, kColors, to); }, {100, 120, 200, 200}},
      {"raise", [](const DabBlock& d, Plane to) { rows::RaiseToColor(d, kColor, to); }, {100, 120, 200, 250}},
      {"opacity",
       [](const DabBlock& d, Plane to) { rows::LayWithOpacity(d, kColors, 51, to); },
       {100, 104, 120, 240}},
      {"away",
       [](const DabBlock& d, Plane to) { rows::LayWithOpacity(d, kColors, -51, to); },
       {100, 96, 80, 4}},
      {"fill",
       [](const DabBlock& d, Plane to) { rows::ThresholdFill(d, 128, kColor, to); },
       {100, 100, 200, 200}},
      {"jagged",
       [](const DabBlock& d, Plane to) { rows::ThresholdRaise(d, 51, kColor, to); },
       {100, 200, 200, 250}},
      {"bits",
       [](const DabBlock& d, Plane to) { rows::ThresholdBits(d, 128, false, {to.data}); },
       {68, 100, 100, 250}},
  };
  // The brush leaves the first pixel, takes a fifth of the second and the whole of the rest. The
  // last pixel starts above the colour, which tells raising from laying.
  Samples brush = {0, 51, 255, 255};
  for (const auto& [name, lay, expected] : cases) {
    Samples pixels = {100, 100, 100, 250};
    lay({{1, 4}, RowOf(brush), kNoDither}, RowOf(pixels));
    EXPECT_EQ(pixels, expected) << name;
  }

  Samples coverage = {100, 255, 0, 100};
  Samples share(4);
  rows::BuildUp({{1, 4}, RowOf(brush), kNoDither}, RowOf(coverage), RowOf(share));
  EXPECT_THAT(coverage, ElementsAre(100, 255, 255, 255));
  EXPECT_THAT(share, ElementsAre(0, 51, 255, 255));
}

TEST(PaintRowsTest, PatchesAreSoftenedSharpenedAndBled) {
  const auto filtered = [](auto filter) {
    // A patch of 1 x 2 pixels sits inside a border of nines, which has to be overwritten before
    // the filter reads it. The results are then found at the top left.
    Samples all = {9, 9, 9, 9, 9, 64, 128, 9, 9, 9, 9, 9};
    filter(Plane{&all[5], 4}, LongPoint{1, 2}, rows::ExtendedSides{true, true, true, true});
    return Samples{all[0], all[1]};
  };
  EXPECT_THAT(filtered(rows::SoftenPatch), ElementsAre(88, 112));
  EXPECT_THAT(filtered(rows::SharpenPatch), ElementsAre(48, 140));

  Samples colors = {1, 2, 3, 4, 5};
  Samples coverage = {0, 9, 0, 0, 9};
  // The third pixel takes 2 from its left. It still counts as uncovered, so it passes nothing on
  // to the fourth, which takes 5 from its right.
  rows::BleedColors(std::vector{RowOf(colors)}, RowOf(coverage), {1, 5});
  EXPECT_THAT(colors, ElementsAre(2, 2, 2, 5, 5));
}

}  // namespace
