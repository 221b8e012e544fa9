/*
 * Checks a scroller in a shown window. The fixture puts one, 300 high and 200 wide, over content
 * of 1000 by 800, so its translation ends at {700, 600}. Points are {vertical, horizontal} and
 * rectangles {top, left, bottom, right}.
 */
#include "framework/views/scroller.h"

#include <gtest/gtest.h>

#include "framework/testing/application_fixture.h"
#include "framework/testing/probe_view.h"
#include "framework/windows/window.h"
#include "testing/printers.h"

namespace {

using platform::Script;
using platform::Spot;

class ScrollerTest : public ApplicationFixture {
protected:
  ScrollerTest() {
    window.SetLocation({60, 60});
    window.Show();
  }

  Spot At(LongPoint point) const { return {window.PlatformWindow(), point}; }

  ViewLog log;
  TWindow window{{}, {330, 230}};
  TScroller& scroller = window.AddSubView(
      std::make_unique<TScroller>(LongRect{10, 10, 310, 210}, kGrowsWithSuperView, kBothScrollBars));
  TProbeView& content = TProbeView::Add(scroller, "content", log, {0, 0, 1000, 800});
};

TEST_F(ScrollerTest, StaysWithinItsContent) {
  scroller.ScrollBy({900, -50});
  EXPECT_EQ(scroller.Translation(), (LongPoint{700, 0}));

  // The limit falls to 500 - 300 = 200 and takes the translation along; at a height of 600 nothing
  // is left to scroll.
  content.Resize({500, 800});
  EXPECT_EQ(scroller.Translation(), (LongPoint{200, 0}));

  scroller.Resize({600, 200});
  EXPECT_EQ(scroller.Translation(), (LongPoint{0, 0}));
}

TEST_F(ScrollerTest, MovesThePixelsAndDrawsOnlyWhatItUncovers) {
  content.Resize({200'000, 800});
  TProbeView::Add(content, "mark", log, {100'100, 50, 100'110, 60}).color = 0xff0000;
  scroller.SetTranslation({100'000, 0});
  Settle();
  content.drawn = {};

  scroller.ScrollBy({30, 0});
  Settle();

  // The extent now starts at 100'030, so its last 30 rows are new. The mark moves from window row
  // 110 to 100'100 - 100'030 + 10 = 80.
  EXPECT_EQ(content.drawn, Region({100'300, 0, 100'330, 200}));
  EXPECT_EQ(ColorAt(window, {80, 60}), 0xff0000u);
  EXPECT_EQ(ColorAt(window, {110, 60}), content.color);
}

TEST_F(ScrollerTest, TheWheelAndTheBarsScroll) {
  // A notch is three units of 16: two give 96 down, and one with shift gives 48 across.
  Play(Script().Wheel(At({50, 50}), -2).Wheel(At({50, 50}), -1, {.shift = true}));
  EXPECT_EQ(scroller.Translation(), (LongPoint{96, 48}));

  // From the thumb of the vertical bar to beyond its end.
  Play(Script().Drag(At({80, 217}), At({400, 217})));
  EXPECT_EQ(scroller.Translation(), (LongPoint{700, 48}));
}

TEST_F(ScrollerTest, RevealsNoMoreThanIsAsked) {
  // In the second case rows 500 to 520 must come into sight, so 520 - 300 = 220. The last asks for
  // more than fits and gets the rectangle's top left corner.
  const struct {
    LongRect rect;
    LongPoint minimum;
    LongPoint translation;
  } cases[] = {
      {{150, 150, 200, 200}, {50, 50}, {100, 100}},
      {{500, 150, 600, 200}, {20, 20}, {220, 100}},
      {{0, 0, 50, 50}, {50, 50}, {0, 0}},
      {{500, 500, 1000, 800}, {999, 999}, {500, 500}},
  };
  for (const auto& [rect, minimum, translation] : cases) {
    scroller.SetTranslation({100, 100});
    content.RevealRect(rect, minimum);
    EXPECT_EQ(scroller.Translation(), translation);
  }
}

TEST_F(ScrollerTest, AutoScrollsInWholeUnits) {
  scroller.SetTranslation({100, 10});  // shows {100, 10, 400, 210}
  // 20 past the bottom edge gives one unit, 30 past the right edge two; -10 is all that is left
  // before the left end.
  const struct {
    LongPoint point;
    int32_t margin;
    LongPoint delta;
  } cases[] = {
      {{200, 100}, 0, {0, 0}},    {{401, 100}, 0, {16, 0}},  {{420, 240}, 0, {16, 32}},
      {{70, -20}, 0, {-32, -10}}, {{390, 100}, 16, {16, 0}}, {{414, 100}, 16, {32, 0}},
  };
  for (const auto& [point, margin, delta] : cases) EXPECT_EQ(scroller.AutoScrollDelta(point, margin), delta);
}

TEST_F(ScrollerTest, AFollowerScrollsAlongOneAxis) {
  TScroller& ruler =
      window.AddSubView(std::make_unique<TScroller>(LongRect{0, 10, 10, 210}, SizeDeterminers{}));
  // At 500 high the scale leaves the ruler room to scroll vertically, so the 0 below comes from
  // the chosen axis.
  TProbeView::Add(ruler, "scale", log, {0, 0, 500, 800});
  scroller.AddFollower(ruler, Orientation::kHorizontal);

  scroller.ScrollBy({40, 70});

  EXPECT_EQ(ruler.Translation(), (LongPoint{0, 70}));
}

}  // namespace
