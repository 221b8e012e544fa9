/*
 * Checks the slider's arithmetic and pair rules without a widget: first the scale alone, then two
 * paired thumbs from a fixture that gives each of its tests a fresh pair at 40.
 */
#include "platform/controls/slider_thumbs.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace platform {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(SliderScale, MapsBothWaysThroughItsBreakpoints) {
  // Three pieces of different steepness: 99 pixels for 99 values, 50 for 100, and 50 for 300.
  const SliderScale scale{
      .minimum = 1, .maximum = 500, .length = 200, .breakpoints = {{99, 100}, {149, 200}}};
  const SliderScale::Breakpoint cases[] = {{0, 1}, {50, 51}, {99, 100}, {124, 150}, {149, 200}, {199, 500}};
  for (const auto [position, value] : cases) {
    EXPECT_EQ(scale.ValueAt(position), value);
    EXPECT_EQ(scale.PositionOf(value), position);
  }
  EXPECT_EQ(scale.ValueAt(-30), 1);
  EXPECT_EQ(scale.PositionOf(9000), 199);
}

TEST(SliderScale, SurvivesOddSettings) {
  // A single value, and below it a single position, leave a run of 0 that must not be divided by.
  EXPECT_EQ((SliderScale{.minimum = 7, .maximum = 7, .length = 100}.PositionOf(7)), 0);
  EXPECT_EQ((SliderScale{.minimum = 3, .maximum = 9, .length = 1}.ValueAt(5)), 3);
  // This range spans more than int32_t can count.
  EXPECT_EQ((SliderScale{.minimum = INT32_MIN, .maximum = INT32_MAX, .length = 101}.PositionOf(0)), 50);
  // The track has become too short for its breakpoint.
  EXPECT_EQ((SliderScale{.maximum = 200, .length = 101, .breakpoints = {{150, 150}}}.ValueAt(50)), 100);
}

class PairOfThumbs : public testing::Test {
protected:
  static constexpr int kLower = 0;
  static constexpr int kUpper = 1;

  PairOfThumbs() {
    // On 101 pixels for 0 to 100, position and value are the same number.
    thumbs.SetScale({.maximum = 100, .length = 101});
    thumbs.Add();
    thumbs.SetValue(kLower, 40);
    thumbs.SetValue(kUpper, 40);
    thumbs.Pair(kLower, kUpper);
  }

  SliderThumbs thumbs;
};

TEST_F(PairOfThumbs, IsTakenByTheSideThatIsPressed) {
  EXPECT_EQ(thumbs.Nearest(35), kLower);
  EXPECT_EQ(thumbs.Nearest(40), kLower);
  EXPECT_EQ(thumbs.Nearest(41), kUpper);
}

TEST_F(PairOfThumbs, MovesAsOneUntilSplitAndJoinsWhereItMeets) {
  EXPECT_THAT(thumbs.Move(kLower, 30), ElementsAre(kUpper, kLower));
  EXPECT_THAT(thumbs.Move(kLower, 30), IsEmpty());

  thumbs.Split(kLower);
  EXPECT_THAT(thumbs.Move(kLower, 10), ElementsAre(kLower));
  EXPECT_EQ(thumbs.Value(kUpper), 30);

  // The lower thumb passes 30, where the upper one stands, and takes it along to 35.
  EXPECT_THAT(thumbs.Move(kLower, 35), ElementsAre(kUpper, kLower));
  EXPECT_FALSE(thumbs.IsSplit(kUpper));
  EXPECT_EQ(thumbs.Value(kUpper), 35);
}

TEST_F(PairOfThumbs, IsSplitAndJoinedByTheProgramsValues) {
  // Clamped to 100, which differs from 40, so the pair splits; the flag is read from the other
  // thumb to show that both have it.
  thumbs.SetValue(kUpper, 200);
  EXPECT_EQ(thumbs.Value(kUpper), 100);
  EXPECT_TRUE(thumbs.IsSplit(kLower));
  thumbs.SetValue(kLower, 100);
  EXPECT_FALSE(thumbs.IsSplit(kUpper));
}

}  // namespace
}  // namespace platform
