#include "framework/views/view.h"

#include <gmock/gmock.h>

#include "framework/testing/application_fixture.h"
#include "framework/testing/probe_view.h"
#include "framework/windows/window.h"
#include "graphics/drawing/drawing.h"
#include "graphics/ports/port.h"
#include "platform/look.h"
#include "testing/printers.h"

namespace {

using platform::Script;
using platform::Spot;
using testing::ElementsAre;

constexpr uint32_t kRed = 0xff0000;
constexpr uint32_t kBlue = 0x0000ff;

class ViewTest : public ApplicationFixture {
protected:
  ViewTest() {
    window.SetLocation({60, 60});
    window.Show();
  }

  TProbeView& Add(TView& superView, const std::string& name, const LongRect& frame) {
    return TProbeView::Add(superView, name, log, frame);
  }
  Spot At(LongPoint point) const { return {window.PlatformWindow(), point}; }

  ViewLog log;
  TWindow window{{.resizable = true}, {200, 300}};
};

TEST_F(ViewTest, FramesFollowTheirDeterminers) {
  TView& fills = window.AddSubView(std::make_unique<TView>(LongRect{}, kFillsSuperView));
  window.Open();
  TView& grows = fills.AddSubView(std::make_unique<TView>(LongRect{10, 10, 110, 60}, kGrowsWithSuperView));
  TView& strip = fills.AddSubView(
      std::make_unique<TView>(LongRect{0, 0, 20, 100}, SizeDeterminers{.h = SizeDeterminer::kRelative}));

  // As the user does it: the window hears of it from the platform.
  window.PlatformWindow().SetSize({250, 280});
  window.PlatformWindow().OnResize();

  EXPECT_EQ(fills.GetFrame(), (LongRect{0, 0, 250, 280}));
  EXPECT_EQ(grows.GetFrame(), (LongRect{10, 10, 160, 40}));
  EXPECT_EQ(strip.GetFrame(), (LongRect{0, 0, 20, 80}));
}

TEST_F(ViewTest, DrawsBackToFrontAndClipsToEverySuperView) {
  TProbeView& outer = Add(window, "outer", {20, 20, 100, 100});
  TProbeView& inner = Add(outer, "inner", {60, 60, 200, 200});
  outer.color = kRed;
  inner.color = kBlue;
  Settle();

  EXPECT_EQ(inner.drawn, Region({0, 0, 20, 20}));
  EXPECT_EQ(ColorAt(window, {19, 19}), platform::look::kFace);
  EXPECT_EQ(ColorAt(window, {20, 20}), kRed);
  EXPECT_EQ(ColorAt(window, {99, 99}), kBlue);
  EXPECT_EQ(ColorAt(window, {100, 100}), platform::look::kFace);

  inner.SetLocation({0, 0});
  outer.SetFrame({120, 120, 140, 140});
  Settle();
  EXPECT_EQ(ColorAt(window, {99, 99}), platform::look::kFace);
  EXPECT_EQ(ColorAt(window, {120, 120}), kBlue);

  outer.SetShown(false);
  Settle();
  EXPECT_EQ(ColorAt(window, {120, 120}), platform::look::kFace);
}

TEST_F(ViewTest, PaintsOnlyWhatIsInvalidAndLeavesTheFocusAlone) {
  TProbeView& view = Add(window, "view", {10, 10, 110, 110});
  TProbeView& other = Add(window, "other", {120, 10, 150, 110});
  Settle();
  view.drawn = other.drawn = {};

  const Region corners = Region({0, 0, 5, 5}) | LongRect{95, 95, 100, 100};
  view.Invalidate(corners);
  GraphicsPort& port = *other.Focus();
  SetPenMode(port, PenMode::kXor);
  view.UpdateNow();

  EXPECT_EQ(view.drawn, corners);
  EXPECT_TRUE(other.drawn.IsEmpty());
  EXPECT_EQ(GetClipRegion(port), Region(other.GetExtent()));
  EXPECT_EQ(GetPenState(port).mode, PenMode::kXor);
}

TEST_F(ViewTest, NamesWhatCanBeSeenInTheWindowsCoordinates) {
  TProbeView& outer = Add(window, "outer", {10, 10, 50, 50});
  Add(outer, "cut", {30, 30, 90, 90}).SetName("Cut off");
  Add(outer, "away", {60, 60, 90, 90}).SetName("Out of sight");
  TProbeView& hidden = Add(outer, "hidden", {0, 0, 9, 9});
  hidden.SetName("Hidden");
  hidden.SetShown(false);

  const std::vector<platform::NamedPart> parts = window.PlatformWindow().NamedParts();
  ASSERT_EQ(parts.size(), 1u);
  EXPECT_EQ(parts[0].name, "Cut off");
  EXPECT_EQ(parts[0].bounds, (LongRect{40, 40, 50, 50}));
}

TEST_F(ViewTest, AdornersDrawBeforeOrAfterTheView) {
  TProbeView& view = Add(window, "view", {10, 10, 50, 50});
  view.AddAdorner(std::make_unique<TCompartmentAdorner>(TCompartmentAdorner::kBottom), kAdornerPriorityLast);
  view.AddAdorner(std::make_unique<TCompartmentAdorner>(TCompartmentAdorner::kTop), kAdornerPriorityFirst);
  Settle();
  EXPECT_EQ(ColorAt(view, {0, 20}), view.color);
  EXPECT_EQ(ColorAt(view, {39, 20}), platform::look::kEdge);

  view.RemoveAdornerById(TCompartmentAdorner::kIdentifier);
  Settle();
  EXPECT_EQ(ColorAt(view, {39, 20}), view.color);
}

TEST_F(ViewTest, AClickGoesToTheFrontViewThatIsEnabledAndShown) {
  Add(window, "back", {10, 10, 100, 100});
  TProbeView& middle = Add(window, "middle", {20, 20, 100, 100});
  TProbeView& front = Add(window, "front", {30, 30, 100, 100});

  Play(Script()
           .Click(At({40, 50}))
           .Do([&] { front.SetEnabled(false); })
           .Click(At({60, 50}))
           .Do([&] { middle.SetShown(false); })
           .Click(At({80, 50})));

  EXPECT_THAT(log, ElementsAre("front press 10,20", "front release 10,20", "middle press 40,30",
                               "middle release 40,30", "back press 70,40", "back release 70,40"));
}

// Drags an inverted line, which may not run below its anchor.
class TRubberBandView : public TProbeView {
public:
  using TProbeView::TProbeView;

  void DoTrackConstrain(TrackStep& step) override { step.next.v = step.anchor.v; }
  void DoTrackFeedback(GraphicsPort& port, const TrackStep& step) override {
    SetPenMode(port, PenMode::kXor);
    MovePenTo(port, step.anchor);
    DrawLineTo(port, step.next);
  }
};

TEST_F(ViewTest, ADragIsConstrainedAndLeavesNoFeedbackBehind) {
  TView& view = window.AddSubView(std::make_unique<TRubberBandView>("band", log, LongRect{10, 10, 100, 100}));
  Settle();
  const platform::Image before = window.PlatformWindow().Content();

  uint32_t duringDrag = 0;
  Play(Script()
           .MouseDown(At({20, 20}))
           .MoveTo(At({50, 60}))
           .Do([&] {
             duringDrag = ColorAt(view, {10, 30});
           })
           .MoveTo(At({70, 400}))
           .MouseUp());

  EXPECT_THAT(log,
              ElementsAre("band press 10,10", "band move 10,50", "band move 10,390", "band release 10,390"));
  EXPECT_EQ(duringDrag, 0x000000u);
  EXPECT_TRUE(window.PlatformWindow().Content() == before);
}

class TVanishingView : public TView {
public:
  using TView::TView;
  void TrackMousePhase(const TrackStep&) override {
    Application().FreeLater(SuperView()->RemoveSubView(*this));
  }
};

TEST_F(ViewTest, AViewMayLeaveInTheMiddleOfItsDrag) {
  window.SetWindowTarget(&window.AddSubView(std::make_unique<TVanishingView>(LongRect{0, 0, 50, 50})));
  Play(Script().Drag(At({10, 10}), At({30, 30})));

  EXPECT_TRUE(window.SubViews().empty());
  EXPECT_TRUE(window.IsTarget());
}

TEST_F(ViewTest, OneViewAtATimeIsHot) {
  TProbeView& left = Add(window, "left", {0, 0, 50, 50});
  Add(left, "indifferent", {0, 0, 20, 20});
  TProbeView& right = Add(window, "right", {0, 50, 50, 100});
  left.wantsHover = right.wantsHover = true;

  Play(Script().MoveTo(At({30, 30})).MoveTo(At({10, 10})).MoveTo(At({10, 60})).MoveTo(At({-50, -50})));

  EXPECT_THAT(log, ElementsAre("left enter", "left leave", "right enter", "right leave"));
}

}  // namespace
