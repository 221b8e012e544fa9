/*
 * Feeds scripted mouse and keyboard input to the event loop and checks who gets it, in what order,
 * and when it is held back. Tests queue steps on the script, run them, and compare the shared log
 * of the probe windows or the text of the field. Several set photo.onDown to a handler that runs a
 * loop of its own, so the rest of the script is played while that handler has not yet returned.
 * The last test does without the script and wakes the loop from a thread and a pipe.
 */
#include "platform/event_loop.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include <thread>

#include "core/failure.h"
#include "platform/controls/buttons.h"
#include "platform/controls/text_fields.h"
#include "platform/desktop.h"
#include "platform/testing/probes.h"
#include "testing/expect_failure.h"
#include "testing/printers.h"

namespace platform {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

class EventLoopTest : public ProbeFixture {
protected:
  EventLoopTest() {
    field.SetWindow(&photo);
    // Rectangles are top, left, bottom, right and points are vertical before horizontal, so a
    // click at {160, 20} hits the field and one at {5, 5} misses it.
    field.SetBounds({150, 10, 176, 200});
    photo.Activate();
    // Lets whatever the activation logs arrive now, so that a test can compare the whole log with
    // what it caused itself.
    script.Run();
    log.clear();
  }

  ProbeWindow photo{log, "photo", kDocument, kLeft};
  TextField field;
};

TEST_F(EventLoopTest, InputComesTypedWithItsOwnPoints) {
  // The drag ends above the window's content, yet its release is expected at the window, in the
  // window's own coordinates. One wheel step of -1 is logged as -120.
  script.DoubleClick({photo, {5, 7}})
      .Wheel({photo, {5, 7}}, -1)
      .Type("é")
      .Drag({photo, {1, 2}}, {photo, {-40, 900}})
      .Run();
  EXPECT_THAT(log, ElementsAre("photo down 5,7", "photo up 5,7", "photo double 5,7", "photo up 5,7",
                               "photo wheel -120,0", "photo key é", "photo down 1,2", "photo up -40,900"));
}

TEST_F(EventLoopTest, FiltersSeeInputFirstAndMayKeepItFromControls) {
  std::vector<InputTarget::Part> pressed;
  {
    // Installed first, so asked last: it would fail on a mouse event, but the newer filter takes
    // all of those and passes on only the rest.
    const InputFilter older([&](const InputEvent& event, const InputTarget&) {
      EXPECT_TRUE(std::holds_alternative<KeyEvent>(event));
      return Verdict::kTaken;
    });
    const InputFilter newer([&](const InputEvent& event, const InputTarget& target) {
      const auto* mouse = std::get_if<MouseEvent>(&event);
      if (mouse && mouse->action == MouseEvent::Action::kDown) pressed.push_back(target.part);
      return mouse ? Verdict::kTaken : Verdict::kPass;
    });
    // With the focus here, "lost" would land in the field if no filter took it. The final text is
    // "kept" alone, which also shows that filters end with their scope.
    field.TakeFocus();
    script.Type("lost");
    for (const LongPoint point : {LongPoint{5, 5}, {160, 20}, {-10, 20}, {300, 20}, {-60, 20}})
      script.Click({photo, point});
    script.Run();
  }
  using enum InputTarget::Part;
  EXPECT_THAT(pressed, ElementsAre(kContent, kControl, kBorder, kWorkArea, kMenuBar));
  EXPECT_THAT(log, IsEmpty());
  script.Type("kept").Run();
  EXPECT_EQ(field.Text(), "kept");
}

TEST_F(EventLoopTest, AHeldKeyRepeatsNoFasterThanTheProgramWorks) {
  const Key key = KeyFor('a');
  field.TakeFocus();
  // The press gives one letter and each of the two RepeatKey calls just one more, hence "aaa".
  script.KeyDown(key).RepeatKey(key, 20).RepeatKey(key, 20).KeyUp(key).Run();
  EXPECT_EQ(field.Text(), "aaa");
}

TEST_F(EventLoopTest, PostedCallsThenInputThenPaintingThenTimers) {
  Timer timer([&] { log.push_back(photo.painted.IsEmpty() ? "timer before painting" : "timer"); });
  script.PressDuringWork(KeyFor('a')).Run([&] {
    photo.painted = {};
    timer.Start(0ms);
    photo.Invalidate(LongRect{0, 0, 5, 5});
    // Input is polled before the call is posted, so "posted" coming first in the log is due to the
    // loop's order and not to which was there earlier.
    PollInput();
    Post([&] { log.push_back("posted"); });
    // Stops after the posted call and the key, at which point nothing may be painted yet. The
    // timer is due at once, but must wait for the painting, or it logs the other text.
    RunUntil([&] { return log.size() == 2; });
    EXPECT_TRUE(photo.painted.IsEmpty());
    RunUntil([&] { return log.size() == 3; });
    timer.Stop();
  });
  EXPECT_THAT(log, ElementsAre("posted", "photo key a", "timer"));
}

TEST_F(EventLoopTest, AFailureUnwindsNestedLoopsAndTheProgramGoesOn) {
  photo.onDown = [&] {
    ProbeWindow dialog(log, "dialog", kDialog, kAside);
    PushButton button("Fail");
    button.SetWindow(&dialog);
    button.SetBounds({10, 10, 38, 100});
    button.onClick = [] { RaiseFailure(kErrOutOfMemory); };
    // The condition never holds, so only the failure can end this loop. It also destroys the
    // dialog, which lives on the handler's stack.
    RunUntil([] { return false; });
  };
  EXPECT_EQ(FailureCodeOf([&] { script.Click({photo, {5, 5}}).Click("Fail").Run(); }), kErrOutOfMemory);
  EXPECT_THAT(DialogTexts(), IsEmpty());
  script.Click({photo, {160, 20}}).Type("on").Run();
  EXPECT_EQ(field.Text(), "on");
}

TEST_F(EventLoopTest, ADragPollsInOrderShowsItsDrawingAndHoldsOtherInputBack) {
  std::vector<LongPoint> points;
  photo.onDown = [&] {
    field.TakeFocus();
    for (MouseEvent event = NextDragEvent(); event.action != MouseEvent::Action::kUp;
         event = NextDragEvent()) {
      const LongPoint point = photo.FromScreen(event.screenPoint);
      // The same point may be reported more than once; only changes count, which keeps the
      // expected list exact.
      if (!points.empty() && points.back() == point) continue;
      points.push_back(point);
      FillRect(photo.Content(), LongRect::At(point, {1, 1}), 0xFF0000);
      photo.ContentChanged(LongRect::At(point, {1, 1}));
    }
    EXPECT_FALSE(IsButtonStillDown());
    // Space goes down before the button goes up, so it is still held here. The typed "ab" has not
    // reached the field, and comes with the space only after the handler returns.
    EXPECT_TRUE(IsKeyDown(Key::kSpace));
    EXPECT_EQ(field.Text(), "");
  };
  script.MouseDown({photo, {5, 5}}).MoveTo({photo, {6, 8}}).Type("ab").MoveTo({photo, {20, 9}});
  // Runs while the handler is still in its drag, so the drawing must reach the screen without a
  // return to the outer loop.
  script.Do([&] { EXPECT_EQ(ScreenColorAt(photo.ToScreen({20, 9})), 0xFF0000u); });
  script.KeyDown(Key::kSpace).MouseUp().KeyUp(Key::kSpace).Run();

  EXPECT_THAT(points, ElementsAre(LongPoint{6, 8}, LongPoint{20, 9}));
  EXPECT_EQ(field.Text(), "ab ");
  EXPECT_THAT(log, ElementsAre("photo down 5,5", "photo up 20,9"));
  EXPECT_FALSE(IsKeyDown(Key::kSpace));
}

TEST_F(EventLoopTest, ADragThatAnAlertInterruptsEnds) {
  photo.onDown = [&] {
    ShowMessageBox("Trouble", "Something happened.");
    // The button was released while the message box was open. The drag must still learn of the
    // release, or it would wait for one that has already gone by.
    EXPECT_EQ(NextDragEvent().action, MouseEvent::Action::kUp);
  };
  script.MouseDown({photo, {5, 5}}).ExpectText("Something happened.").MouseUp().Press(Key::kReturn);
  script.Click({photo, {160, 20}}).Type("free").Run();
  EXPECT_EQ(field.Text(), "free");
}

TEST_F(EventLoopTest, LongWorkFindsEscapeAndLeavesTheRestQueued) {
  script.PressDuringWork(KeyFor('a')).PressDuringWork(Key::kEscape).PressDuringWork(KeyFor('b')).Run([&] {
    // Takes Escape from between the two letters without handing either to a window. Then "a" is
    // peeked at, which leaves it queued, and taken, so that only "b" is left for the photo.
    while (!TakeKeyPress(Key::kEscape)) {
    }
    EXPECT_FALSE(PeekInput({InputKind::kMouseDown}));
    EXPECT_EQ(std::get<KeyEvent>(PeekInput({InputKind::kKeyDown}).value()).text, "a");
    EXPECT_EQ(std::get<KeyEvent>(TakeInput({InputKind::kKeyDown}).value()).text, "a");
    EXPECT_THAT(log, IsEmpty());
  });
  EXPECT_THAT(log, ElementsAre("photo key b"));
}

TEST_F(EventLoopTest, QuitReachesTheOutermostLoop) {
  photo.onDown = [&] {
    ProbeWindow dialog(log, "dialog", kDialog, kAside);
    // Posted, so that the message box opens inside the dialog's loop and three levels are nested
    // when Quit is called. Each must return, although no condition ever holds.
    Post([&] { log.push_back("answer " + std::to_string(ShowMessageBox("", "Sure?", {"Yes", "No"}))); });
    RunUntil([] { return false; });
    log.push_back("dialog left");
  };
  script.Click({photo, {5, 5}}).ExpectText("Sure?").Do(Quit).Run([] { RunUntil([] { return false; }); });
  EXPECT_THAT(log, ElementsAre("photo down 5,5", "answer 1", "dialog left"));
}

TEST_F(EventLoopTest, ThreadsAndDescriptorsWakeTheLoop) {
  int ends[2];
  ASSERT_EQ(pipe(ends), 0);
  char received = 0;
  bool posted = false;
  const DescriptorWatch watch(ends[0], [&] { ASSERT_EQ(read(ends[0], &received, 1), 1); });
  // Declared after all that its calls use, so the thread is joined before any of that is
  // destroyed.
  const std::jthread worker([&] {
    Post([&] { posted = true; });
    ASSERT_EQ(write(ends[1], "x", 1), 1);
  });
  RunUntil([&] { return posted && received == 'x'; });
}

}  // namespace
}  // namespace platform
