/*
 * Checks the plain fills on a row of seven pixels against known steps, and the dithered fills by
 * their mean over long rows.
 */
#include "pixels/rows/gradient_rows.h"

#include <gmock/gmock.h>

#include "pixels/rows/byte_rows.h"
#include "pixels/testing/test_block.h"

namespace rows {
namespace {

using testing::ElementsAre;

// The last step stands out.
const GradientTable kTable = [] {
  GradientTable table;
  // Step 4095 gives 127, so a 255 in a result shows that kGradientSteps itself was reached.
  for (int i = 0; i <= kGradientSteps; ++i) table[i] = i == kGradientSteps ? 255 : i / 32;
  return table;
}();

TEST(GradientRows, RunFromTheFirstStepToTheLast) {
  TestBlock row({1, 7}, Everywhere(1));
  const auto linear = [&](LinearGradient shape) {
    FillLinearGradient(row.Samples(), row.Size(), shape, kTable);
    return row.FirstRow();
  };
  EXPECT_THAT(linear({{0, 1}, {0, 5}}), ElementsAre(0, 0, 32, 64, 96, 255, 255));
  EXPECT_THAT(linear({{-2, 4}, {2, 0}}), ElementsAre(96, 80, 64, 48, 32, 16, 0));
  EXPECT_THAT(linear({{3, 3}, {3, 3}}), testing::Each(0));
  // The squared length is 1.8e9, which has 31 bits, so the divisor is shifted by 15. The row lies
  // about halfway, at step 2048.
  EXPECT_THAT(linear({{-15000, -15000}, {15000, 15000}}), testing::Each(64));

  FillRadialGradient(row.Samples(), row.Size(), {{3, 1}, 25}, kTable);
  EXPECT_THAT(row.FirstRow(), ElementsAre(80, 76, 80, 92, 108, 255, 255));
}

TEST(GradientRows, DitheringKeepsTheFractionAlsoInVeryLongRows) {
  constexpr LongPoint kSize{6, 30000};
  for (const int level : {0x6440, 0xFFFF}) {
    GradientRamp ramp;
    // With one level in the whole ramp the shape does not matter, and the mean comes to level /
    // 256, or 100.25 for 0x6440. 0xFFFF tests the clamp.
    ramp.fill(level);
    NoiseCursor noise(StandardNoise());
    TestBlock block(kSize, Everywhere(0));
    const auto mean = [&] {
      return static_cast<double>(SumRows(block.Samples(), kSize)) / (kSize.v * kSize.h);
    };
    FillLinearGradientDithered(block.Samples(), kSize, {{}, {5, 5}}, ramp, noise);
    EXPECT_NEAR(mean(), std::min(level / 256.0, 255.0), 0.01);
    // A radius of 0, with the noise going on where the linear fill stopped.
    FillRadialGradientDithered(block.Samples(), kSize, {{}, 0}, ramp, noise);
    EXPECT_NEAR(mean(), std::min(level / 256.0, 255.0), 0.01);
  }
}

}  // namespace
}  // namespace rows
