/*
 * Runs ComputeMarqueeRect over a table of drags in one image and compares the rectangles. The
 * cases cover direction, clamping, ratio, centring, fixed sizes, single lines and the size limit,
 * and the name of a case is printed when it fails.
 */
#include "tools/selection/marquee_rect.h"

#include <gtest/gtest.h>

#include "testing/printers.h"

namespace {

TEST(ComputeMarqueeRect, AppliesStylesKeysAndLimits) {
  using enum MarqueeStyle;
  // The true is clampsToImage, which stands second in MarqueeRules.
  const auto clamped = [](MarqueeSettings settings) { return MarqueeRules{settings, true}; };
  // Ratios are {v, h} too, so this is twice as wide as high.
  const MarqueeRules twoToOne = clamped({.style = kFixedRatio, .ratio = {1000, 2000}});
  // Points are {v, h}, and rectangles are top, left, bottom, right, with the last two outside.
  const struct {
    const char* name;
    MarqueeRules rules;
    MarqueeDrag drag;
    LongRect expected;
  } cases[] = {
      {"backwards", clamped({}), {{50, 60}, {10, 20}}, {10, 20, 51, 61}},
      {"cut by the image", clamped({}), {{-9, 60}, {900, 900}}, {0, 60, 200, 300}},
      {"beyond the image", {}, {{-9, 60}, {900, 900}}, {-9, 60, 901, 901}},
      {"square", clamped({}), {{50, 60}, {10, 200}, true}, {10, 60, 51, 101}},
      {"ratio", twoToOne, {{0, 0}, {99, 99}}, {0, 0, 50, 100}},
      {"ratio before square", twoToOne, {{0, 0}, {99, 99}, true}, {0, 0, 50, 100}},
      {"centred near an edge", clamped({}), {{100, 10}, {120, 90}, false, true}, {80, 0, 121, 21}},
      {"fixed, moved inside", clamped({.style = kFixedSize}), {{0, 0}, {190, 5}}, {136, 5, 200, 69}},
      {"fixed, centred", clamped({.style = kFixedSize}), {{0, 0}, {99, 99}, false, true}, {67, 67, 131, 131}},
      {"fixed, too large",
       clamped({.style = kFixedSize, .fixedSize = {500, 10}}),
       {{}, {9, 9}},
       {0, 9, 200, 19}},
      {"row", clamped({.style = kSingleRow}), {{}, {999, 9}}, {199, 0, 200, 300}},
      {"column", clamped({.style = kSingleColumn}), {{}, {5, 9}}, {0, 9, 200, 10}},
      {"largest", {.maximumSize = LongPoint{21, 21}}, {{0, 0}, {99, 4}, false, true}, {-9, -4, 10, 5}},
  };
  for (const auto& [name, rules, drag, expected] : cases) {
    // The image has 200 rows and 300 columns, so clamped points end at {199, 299}.
    EXPECT_EQ(ComputeMarqueeRect(rules, drag, {0, 0, 200, 300}), expected) << name;
  }
}

}  // namespace
