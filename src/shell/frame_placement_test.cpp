/*
 * Sends stored bounds as text through ParseFrameBounds and FitFrameBounds together and checks the
 * rectangle that comes out for a usable area 1024 wide and 768 high.
 */
#include "shell/frame_placement.h"

#include <gtest/gtest.h>

#include "testing/printers.h"

namespace {

TEST(FramePlacement, StoredBoundsAreFittedToTheScreen) {
  constexpr LongRect kUsable = {0, 0, 768, 1024};
  constexpr LongRect kNearlyAll = {2, 2, 764, 1020};
  // The text gives left, top, width and height, a LongRect top, left, bottom and right:
  // "[30,20,640,480]" ends at 20 + 480 = 500 and 30 + 640 = 670.
  const struct {
    const char* text;
    LongRect expected;
  } cases[] = {
      {"[30,20,640,480]", {20, 30, 500, 670}},
      {"(30, 20, 640, 480)", {20, 30, 500, 670}},
      {"[-50,10,5000,5000]", {10, 2, 764, 1020}},
      {"[3000,3000,640,480]", {2, 2, 482, 642}},
      {"[900,30,1000,600]", {30, 2, 630, 1002}},
      {"[30,20,5,-7]", {20, 30, 120, 130}},
      {"[30,20,2147483647,2147483647]", {20, 30, 764, 1020}},
      {"[30,20,640]", kNearlyAll},
      {"[30,20,640,99999999999]", kNearlyAll},
      {"", kNearlyAll},
  };
  for (const auto& [text, expected] : cases) {
    EXPECT_EQ(FitFrameBounds(ParseFrameBounds(text), kUsable), expected) << text;
  }
}

}  // namespace
