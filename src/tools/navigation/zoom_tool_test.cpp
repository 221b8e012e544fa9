/*
 * Checks the steps of a click both ways, with the rounding of odd values, the jump between 1 and
 * -2 and the stops at 16 and -16.
 */
#include "tools/navigation/zoom_tool.h"

#include <gtest/gtest.h>

namespace {

TEST(MagnificationAfterClick, DoublesAndHalves) {
  const struct {
    int from, in, out;
  } cases[] = {{1, 2, -2}, {2, 4, 1}, {3, 6, 2}, {16, 16, 8}, {-2, 1, -4}, {-3, -2, -6}, {-16, -8, -16}};
  for (const auto& [from, in, out] : cases) {
    EXPECT_EQ(MagnificationAfterClick(from, ZoomWay::kIn), in) << from;
    EXPECT_EQ(MagnificationAfterClick(from, ZoomWay::kOut), out) << from;
  }
}

}  // namespace
