/*
 * Checks drawing, invalidation and pointer mapping of a port on a live window. The fixture shows
 * the window, lets its first update finish and then moves the origin away from zero, so a
 * conversion that forgets the origin fails.
 */
#include "graphics/ports/window_port.h"

#include <gmock/gmock.h>

#include "graphics/drawing/drawing.h"
#include "platform/frame.h"
#include "platform/host.h"
#include "platform/testing/screen.h"
#include "platform/testing/script.h"
#include "platform/window.h"
#include "testing/printers.h"

namespace {

class WindowPortTest : public testing::Test {
protected:
  WindowPortTest() {
    frame_.Show();
    window_.SetBounds({60, 40, 160, 240});
    window_.Show();
    // Otherwise the first update's area could still be in the region that a test compares.
    platform::Script().WaitUntil([&] { return window_.UpdateRegion().IsEmpty(); }).Run();
    SetPortOrigin(port_, {1000, 2000});
  }

  platform::Host host_;
  platform::Frame frame_;
  platform::Window window_{{}};
  WindowPort port_{window_};
};

TEST_F(WindowPortTest, WhatIsDrawnReachesTheScreenAlsoAfterResizing) {
  window_.SetSize({100, 300});
  // In the window this is {10, 280, 20, 290}, beyond the first width of 200, so the port must have
  // followed the new size.
  FillRectSolid(port_, {1010, 2280, 1020, 2290}, ToRGB16Color(0x123456));
  const LongPoint onScreen = window_.ToScreen({15, 285});
  platform::Script().WaitUntil([&] { return platform::ScreenColorAt(onScreen) == 0x123456; }).Run();
}

TEST_F(WindowPortTest, InvalidatesAndMapsPointsThroughTheOrigin) {
  // Less the origin this is {-10, 10, 5, 20}; the ten rows above the port are cut off.
  port_.Invalidate(LongRect{990, 2010, 1005, 2020});
  EXPECT_EQ(window_.UpdateRegion(), Region({0, 10, 5, 20}));

  EXPECT_EQ(port_.ToScreen({1003, 2004}), window_.ToScreen({3, 4}));
  platform::Script().MoveTo({window_, {30, 40}}).Run();
  EXPECT_EQ(GetMouseInPort(port_), (LongPoint{1030, 2040}));
}

}  // namespace
