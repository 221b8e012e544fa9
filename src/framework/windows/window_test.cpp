#include "framework/windows/window.h"

#include <gmock/gmock.h>

#include "framework/events/event_filter.h"
#include "framework/testing/application_fixture.h"
#include "framework/testing/probe_document.h"
#include "framework/testing/probe_view.h"
#include "framework/windows/input_routing.h"
#include "framework/windows/window_list.h"

namespace {

using platform::Key;
using platform::Script;
using platform::Spot;
using testing::ElementsAre;
using testing::IsEmpty;

class TTestDialog : public TWindow {
public:
  explicit TTestDialog(ViewLog& log, TWindowOwner* owner = nullptr)
      : TWindow({.kind = platform::WindowKind::kDialog}, {80, 160}, owner),
        item(TProbeView::Add(*this, "item", log, {0, 0, 80, 160})) {
    SetWindowTarget(&item);
  }

  void Dismiss(FourCharCode identifier) {
    item.SetIdentifier(identifier);
    item.HandleEvent(kEventDismiss, &item);
  }

  TProbeView& item;
  bool letsMouseThrough = false;

protected:
  bool LetsMouseThroughTo(const TWindow&) const override { return letsMouseThrough; }
};

class WindowTest : public ApplicationFixture {
protected:
  ViewLog log;
  TProbeDocument first{"first", log, {40, 10}};
  TProbeDocument second{"second", log, {180, 10}};
};

TEST_F(WindowTest, KeysGoToTheTargetOfTheActiveDocument) {
  TFloatWindow palette({50, 100});
  palette.SetLocation({40, 600});
  palette.Show();

  Play(Script()
           .Press(platform::KeyFor('b'))
           .Click(first.At({5, 5}))
           .Click(Spot(palette.PlatformWindow(), {5, 5}))
           .Press(Key::kShift)
           .Press(Key::kF9, {.control = true}));

  EXPECT_THAT(log, ElementsAre("second key event 38", "second key event 39", "first press 5,5",
                               "first release 5,5", "first key event 40"));
  EXPECT_TRUE(first.window->IsActive());
  EXPECT_FALSE(second.window->IsActive());
}

TEST_F(WindowTest, AFilterOfTheTargetMayTakeAPress) {
  struct TPressEater : TEventFilter {
    using TEventFilter::TEventFilter;
    bool FilterInputEvent(TInputEventRecord& input) override {
      return input.Mouse() && input.Mouse()->action == platform::MouseEvent::Action::kDown;
    }
  };
  second.view.AddFilter(std::make_unique<TPressEater>("eatr"_code));

  Play(Script().Click(first.At({5, 5})));

  EXPECT_THAT(log, IsEmpty());
  EXPECT_TRUE(second.view.IsTarget());
}

TEST_F(WindowTest, ClosingHandsOverToTheNextDocument) {
  const TWeakRef<TWindow> closing = second.window.get();

  Play(Script().Close(closing->PlatformWindow()));

  EXPECT_FALSE(closing);
  EXPECT_THAT(DocumentWindows(), ElementsAre(first.window.get()));
  EXPECT_TRUE(first.view.IsTarget());
}

TEST_F(WindowTest, TheCaptionLosesTheMiddleOfAVeryLongTitle) {
  const std::string start = "é" + std::string(47, 'a');
  const std::pair<std::string, std::string> cases[] = {
      {start + std::string(52, 'b'), start + std::string(52, 'b')},
      {start + std::string(71, 'b') + "ü", start + "...ü"},
      {start + std::string(60, 'b') + "@ 50 %", start + "...@ 50 %"},
      {"a @ " + std::string(120, 'b'), "a @ " + std::string(120, 'b')},
  };
  for (const auto& [title, caption] : cases) {
    first.window->SetTitle(title);
    EXPECT_EQ(first.window->PlatformWindow().Title(), caption);
    EXPECT_EQ(first.window->GetTitle(), title);
  }
}

TEST_F(WindowTest, OnlyCancellingEndsADialogWithAnInvalidEntry) {
  TTestDialog dialog(log);
  const auto pose = [&](Script& script) {
    FourCharCode result = 0;
    script.Run([&] { result = dialog.PoseModally(); });
    return FourCharCodeText(result);
  };

  dialog.item.valid = false;
  EXPECT_EQ(pose(Script().Do([&] { dialog.Dismiss(kOkItem); }).Press(Key::kEscape)), "cncl");
  EXPECT_EQ(pose(Script().Do([&] { dialog.Dismiss(kCancelItem); })), "cncl");
  dialog.item.valid = true;
  EXPECT_EQ(pose(Script().Do([&] { dialog.Dismiss("optn"_code); })), "optn");
  EXPECT_EQ(pose(Script().Close()), "cncl");

  EXPECT_FALSE(dialog.IsShown());
  EXPECT_TRUE(second.view.IsTarget());
}

TEST_F(WindowTest, ADialogKeepsInputFromDocumentsUnlessItLetsTheMouseThrough) {
  TTestDialog dialog(log);

  Script()
      .Click(first.At({1, 1}))
      .Press(platform::KeyFor('b'))
      .Do([&] { dialog.letsMouseThrough = true; })
      .Click(first.At({20, 20}))
      .Close()
      .Run([&] { dialog.PoseModally(); });

  EXPECT_THAT(
      log, ElementsAre("item key event 38", "item key event 39", "first press 20,20", "first release 20,20"));
  EXPECT_EQ(ActiveDocumentWindow(), second.window.get());
}

TEST_F(WindowTest, NothingBehindADialogCanBeUndone) {
  int toggles = 0;
  PostSimpleCommand(kCmdClear, &second, [&] { ++toggles; });
  TTestDialog dialog(log, &second);

  Script().Press(platform::KeyFor('z'), {.control = true}).Close().Run([&] { dialog.PoseModally(); });
  EXPECT_EQ(toggles, 0);
  Play(Script().Press(platform::KeyFor('z'), {.control = true}));
  EXPECT_EQ(toggles, 1);
}

TEST_F(WindowTest, AFailureInANestedDialogGivesOneAlertAndBothGoOn) {
  TTestDialog outer(log);
  TTestDialog inner(log);
  FourCharCode innerResult = 0;
  FourCharCode outerResult = 0;

  Script()
      .Do([&] { PostAction(&outer, [&] { innerResult = inner.PoseModally(); }); })
      .WaitUntil([&] { return inner.IsPosed(); })
      .Do([&] { PostAction(&inner, [] { RaiseFailure(kErrOutOfMemory); }); })
      .ExpectText("not enough memory")
      .Click("OK")
      .Do([&] { inner.Dismiss(kOkItem); })
      .WaitUntil([&] { return outer.item.IsTarget(); })
      .Press(Key::kEscape)
      .Run([&] { outerResult = outer.PoseModally(); });

  EXPECT_EQ(reportedAlerts.size(), 1u);
  EXPECT_EQ(innerResult, kOkItem);
  EXPECT_EQ(outerResult, kCancelItem);
  EXPECT_FALSE(application.Modal().InModalState());
  EXPECT_TRUE(second.view.IsTarget());
}

TEST_F(WindowTest, AFailureInAPaintGivesOneAlert) {
  struct TFailingView : TView {
    using TView::TView;
    void Draw(GraphicsPort&, const LongRect&) override { RaiseFailure(kErrOutOfMemory); }
  };
  first.view.AddSubView(std::make_unique<TFailingView>(LongRect{0, 0, 10, 10}));

  Play(Script().ExpectText("not enough memory").Click("OK").Click(first.At({50, 50})));

  EXPECT_EQ(reportedAlerts.size(), 1u);
  EXPECT_THAT(log, ElementsAre("first press 50,50", "first release 50,50"));
}

}  // namespace
