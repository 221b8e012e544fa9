/*
 * Plays scripted input against the application and checks how it behaves after failures, in idle
 * time, under nested dialogs and at quitting. THookedWindow turns its handlers into replaceable
 * functions, so a test can hang a failure or a probe exactly where it needs one. Several failure
 * tests share one path: ExpectOneAlert plays the script through the alert, then ExpectThatItGoesOn
 * takes the hooks away and sees that Save still works.
 */
#include "framework/application/application_base.h"

#include <gmock/gmock.h>

#include <functional>
#include <string>

#include "codes/foundation/files.h"
#include "foundation/progress/abort.h"
#include "framework/menus/menu_commands.h"
#include "framework/testing/application_fixture.h"
#include "framework/windows/window.h"
#include "framework/windows/window_list.h"

namespace {

using platform::Key;
using platform::KeyFor;
using platform::Script;
using testing::ElementsAre;
using testing::IsEmpty;

using Hook = std::function<void()>;

void Call(const Hook& hook) {
  if (hook) hook();
}

void Fail() {
  // The ^1 in the file name must show up in the alert as it stands; expanding the finished message
  // once more would replace it.
  RaiseFailure(kErrDiskFull, FailureMessage::ForCommand(kCmdSaveAs), "Beach ^1.jpg");
}

// Runs whatever a test hangs into its handlers. It serves Save.
class THookedWindow : public TWindow {
public:
  THookedWindow(platform::WindowKind kind, TWindowOwner* owner = nullptr)
      : TWindow({.kind = kind}, {200, 300}, owner) {
    SetIdleFrequency(kIdleAlways);
  }

  Hook onSave, onKey, onDraw, onIdle, onSetupMenus;

protected:
  void DoCommand(CommandNumber number) override {
    if (number == kCmdSave) return Call(onSave);
    TWindow::DoCommand(number);
  }
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override {
    if (number == kEventKeyDown) Call(onKey);
    // The base class comes second, so a failing onKey keeps the key from it.
    TWindow::DoEvent(number, source, event);
  }
  void DoSetupMenus() override {
    TWindow::DoSetupMenus();
    EnableCommand(kCmdSave);
    // Called last, so Save is already enabled when a test lets the set-up fail here.
    Call(onSetupMenus);
  }
  void Draw(GraphicsPort&, const LongRect&) override { Call(onDraw); }
  void DoIdle(IdlePhase) override { Call(onIdle); }
};

class TTestDocument : public TWindowOwner {
public:
  TTestDocument() : TWindowOwner(&Application()) { window.Show(); }
  // The document decides: a test that replaces onClose can refuse by failing or by doing nothing.
  void WindowWantsToClose(TWindow&) override { onClose(); }

  THookedWindow window{platform::WindowKind::kDocument, this};
  Hook onClose = [this] { window.Close(); };
};

class ApplicationBase : public ApplicationFixture {
protected:
  static Script& Save(Script& script) { return script.Press(KeyFor('s'), {.control = true}); }

  // Plays the script, which must end in the alert of Fail, and sees that the program goes on after it.
  void ExpectOneAlert(Script& script) {
    Play(script.ExpectText("Beach ^1.jpg").ExpectText("Save As").ExpectText("full").Press(Key::kReturn));
    ExpectThatItGoesOn();
  }
  void ExpectThatItGoesOn() {
    EXPECT_THAT(platform::DialogTexts(), IsEmpty());
    bool saved = false;
    window.onSave = [&] { saved = true; };
    // onDraw stays, because the paint test's hook stops failing by itself once an alert has been
    // reported.
    window.onKey = window.onIdle = window.onSetupMenus = nullptr;
    Play(Save(user));
    EXPECT_TRUE(saved);
    // This counts from the start of the test, so the caller must have caused exactly one alert
    // before.
    EXPECT_EQ(reportedAlerts.size(), 1u);
  }

  TTestDocument document;
  // Bound to a part of `document`, which therefore has to be declared first.
  THookedWindow& window = document.window;
  Script user;
};

TEST_F(ApplicationBase, AFailingMenuCommandGivesOneAlert) {
  window.onSave = Fail;
  ExpectOneAlert(Save(user));
}

TEST_F(ApplicationBase, AFailingKeyGivesOneAlert) {
  window.onKey = Fail;
  ExpectOneAlert(user.Press(KeyFor('x')));
}

TEST_F(ApplicationBase, AFailingPaintGivesOneAlert) {
  Settle();
  window.onDraw = [&] {
    // Fails just until the first alert, since the window may have to be painted again after it.
    if (reportedAlerts.empty()) Fail();
  };
  ExpectOneAlert(user.Do([&] { window.PlatformWindow().Invalidate(LongRect{0, 0, 9, 9}); }));
}

TEST_F(ApplicationBase, AFailingMenuSetUpGivesOneAlert) {
  window.onSetupMenus = Fail;
  ExpectOneAlert(user.Do(InvalidateMenuState));
}

TEST_F(ApplicationBase, IdleWorkThatAlwaysFailsGivesOneAlertAndRestsUntilTheUserActs) {
  window.onIdle = Fail;
  int ticks = 0;
  // Three ticks of 60 ms outlast several idle periods of 50 ms, so idle work that did not rest
  // would raise a second alert.
  platform::Timer clock([&] { ++ticks; });
  Play(user.ExpectText("Beach ^1.jpg")
           .Press(Key::kReturn)
           .Do([&] { clock.Start(std::chrono::milliseconds(60)); })
           .WaitUntil([&] { return ticks > 2; }));
  ExpectThatItGoesOn();

  // The key played by ExpectThatItGoesOn counts as the user acting, so idle turns must reach the
  // window again.
  bool idled = false;
  window.onIdle = [&] { idled = true; };
  Play(user.WaitUntil([&] { return idled; }));
}

TEST_F(ApplicationBase, IdleHandlersComeBeforeTheTargetsTheNewestFirst) {
  THookedWindow older(platform::WindowKind::kPalette);
  THookedWindow newer(platform::WindowKind::kPalette);
  std::string order;
  older.onIdle = [&] { order += "older "; };
  newer.onIdle = [&] {
    order += "newer ";
    // Removing itself in mid-turn must not disturb that turn: "older" and "target" still follow,
    // and the next turn runs without "newer".
    application.RemoveIdleHandler(newer);
  };
  window.onIdle = [&] { order += "target "; };
  application.InstallIdleHandler(older);
  application.InstallIdleHandler(newer);
  // Only the start is compared, as further turns may add to the text before the script ends.
  Play(user.WaitUntil([&] { return order.starts_with("newer older target older target"); }));
}

TEST_F(ApplicationBase, AFailureInANestedDialogGivesOneAlertAndLeavesBothDialogsUp) {
  THookedWindow outer(platform::WindowKind::kDialog);
  THookedWindow inner(platform::WindowKind::kDialog);
  window.onSave = [&] { outer.PoseModally(); };
  outer.onKey = [&] { inner.PoseModally(); };
  inner.onKey = Fail;
  // Save opens the outer dialog, the first x the inner one, and the second x fails in there. The
  // two Close steps then take the dialogs down from the inside out.
  Play(Save(user)
           .Press(KeyFor('x'))
           .Press(KeyFor('x'))
           .ExpectText("Beach ^1.jpg")
           .Press(Key::kReturn)
           .Do([&] {
             EXPECT_EQ(application.Modal().Depth(), 2);
             EXPECT_FALSE(IsCommandEnabled(kCmdQuit));
           })
           .Close()
           .Close());
  ExpectThatItGoesOn();
}

TEST_F(ApplicationBase, CommandsBehindAFailedOneWaitForItsAlertAndThenRun) {
  bool ran = false;
  window.onSave = [&] {
    PostAction(nullptr, Fail);
    PostAction(nullptr, [&] { ran = true; });
  };
  // While the alert is up, FinishTurn leaves the queue alone, so the second action must not have
  // run yet.
  ExpectOneAlert(Save(user).ExpectText("Beach").Do([&] { EXPECT_FALSE(ran); }));
  EXPECT_TRUE(ran);
}

TEST_F(ApplicationBase, EscapeEndsLongWorkWithoutAnAlert) {
  bool stopped = false;
  window.onSave = [&] {
    // The loop has no end of its own; the note is set only if CheckForAbort leaves it by a failure
    // that unwinds the handler.
    const ScopeExit note([&] { stopped = true; });
    while (true) CheckForAbort();
  };
  Play(Save(user).PressDuringWork(Key::kEscape));
  EXPECT_TRUE(stopped);
  EXPECT_THAT(reportedAlerts, IsEmpty());
}

TEST_F(ApplicationBase, WhatIsFreedLaterOutlivesADialogOfItsHandler) {
  auto object = std::make_unique<TRootObject>();
  const TWeakRef<TRootObject> watch = object.get();
  THookedWindow dialog(platform::WindowKind::kDialog);
  window.onSave = [&] {
    application.FreeLater(std::move(object));
    dialog.PoseModally();
    // The dialog's own loop has finished turns meanwhile, but at a greater depth, where nothing is
    // freed. The object goes once the outermost loop ends a turn.
    EXPECT_TRUE(watch);
  };
  Play(Save(user).Close());
  EXPECT_FALSE(watch);
}

TEST_F(ApplicationBase, QuitStopsAtADocumentThatCancelsOrStaysOpen) {
  TTestDocument second;
  TTestDocument third;
  const Hook close = second.onClose;
  // The two ways to refuse are a cancelled question and a window that simply stays open.
  for (const Hook& refusal : {Hook([] { RaiseFailure(kErrUserCancelled); }), Hook([] {})}) {
    second.onClose = refusal;
    Play(user.Close());
    EXPECT_FALSE(platform::IsQuitting());
    EXPECT_FALSE(application.IsQuitInProgress());
    // Closing goes by age, so the fixture's document has gone already, while the third has not
    // been asked.
    EXPECT_THAT(DocumentWindows(), ElementsAre(&second.window, &third.window));
  }

  second.onClose = close;
  Play(user.Close());
  EXPECT_TRUE(platform::IsQuitting());
  EXPECT_THAT(reportedAlerts, IsEmpty());
}

}  // namespace
