// The script itself, and what it shares with real users: names, the pen, trackers and the clock.

#include <gmock/gmock.h>
#include <gtest/gtest-spi.h>

#include <QAccessible>
#include <QTimer>
#include <QWidget>

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/desktop.h"
#include "platform/qt/bridge.h"
#include "platform/testing/probes.h"

namespace platform {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;

// Reports its parts as plain data, not as widgets, so the tests show that the script and a screen
// reader find them all the same.
class WindowWithParts : public ProbeWindow {
public:
  using ProbeWindow::ProbeWindow;
  std::vector<NamedPart> NamedParts() const override { return parts; }

  // Crop spans 0 to 21 both ways, so its middle in whole numbers is the 10,10 that the logs below
  // expect.
  std::vector<NamedPart> parts = {
      {.name = "Crop", .role = NamedPart::Role::kRadioButton, .bounds = {0, 0, 21, 21}, .checked = true},
      {.name = "Move", .bounds = {0, 30, 21, 51}, .enabled = false}};
};

class ScriptTest : public ProbeFixture {
protected:
  // Runs the script, which must fail once, in this file and at this line.
  std::string FailureAt(int line, const std::function<void()>& program = {}) {
    testing::TestPartResultArray results;
    {
      // Catches failures only within this block, so the expected one does not fail the test, while
      // the checks below count as real.
      const testing::ScopedFakeTestPartResultReporter reporter(&results);
      script.Run(program);
    }
    EXPECT_EQ(results.size(), 1);
    if (results.size() == 0) return {};
    EXPECT_THAT(results.GetTestPartResult(0).file_name(), testing::EndsWith("script_test.cpp"));
    // The failure bears the line that queued the step, not that of Run. Hence the callers'
    // __LINE__ - 1: the step must stay on the line right above the call.
    EXPECT_EQ(results.GetTestPartResult(0).line_number(), line);
    return results.GetTestPartResult(0).message();
  }

  WindowWithParts tools{log, "Tools", kPalette, kLeft};
};

TEST_F(ScriptTest, FindsWhatAWindowDraws) {
  script.ExpectText("Crop").ExpectNoText("Lasso").ExpectChecked("Crop").ExpectEnabled("Crop");
  script.ExpectGreyed("Move").ExpectUnchecked("Move").Click("Crop").Run();
  EXPECT_THAT(TakeLog(), ElementsAre("Tools down 10,10", "Tools up 10,10"));
}

TEST_F(ScriptTest, AScreenReaderFindsAndPressesTheSame) {
  // Put off until the event loop runs, which happens inside Run below.
  QTimer::singleShot(0, [&] {
    QAccessibleInterface& content = *QAccessible::queryAccessibleInterface(qt::WidgetOf(tools));
    ASSERT_EQ(content.childCount(), 2);
    QAccessibleInterface& crop = *content.child(0);
    EXPECT_EQ(crop.text(QAccessible::Name), "Crop");
    EXPECT_EQ(crop.role(), QAccessible::RadioButton);
    EXPECT_TRUE(crop.state().checked && content.child(1)->state().disabled);
    EXPECT_EQ(content.indexOfChild(content.child(1)), 1);
    // Move is disabled, so this press must leave no trace; the log below holds Crop's two entries
    // alone.
    content.child(1)->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
    crop.actionInterface()->doAction(QAccessibleActionInterface::pressAction());
  });
  script.WaitUntil([&] { return log.size() >= 2; }).Run();
  EXPECT_THAT(TakeLog(), ElementsAre("Tools down 10,10", "Tools up 10,10"));
}

TEST_F(ScriptTest, ANameThatFitsTwoFailsUnlessItsWindowIsNamed) {
  const WindowWithParts other(log, "Other", kPalette, {300, 50, 400, 350});
  script.Click(Named("Crop", "Other")).Run();
  EXPECT_THAT(TakeLog(), testing::Contains("Other down 10,10"));
  // Both windows have a Crop, so the bare name now fits two.
  script.Click("Crop");
  EXPECT_THAT(FailureAt(__LINE__ - 1), HasSubstr("ambiguous"));
}

TEST_F(ScriptTest, AStallNamesItsLineAndKeepsAPicture) {
  Label text("Trim");
  PushButton ok("OK");
  for (Control* control : std::initializer_list<Control*>{&text, &ok}) control->SetWindow(&tools);
  // The text is there, but a label is no enabled control to click, so the step waits in vain. The
  // short patience keeps the test quick.
  script.Patience(20ms).Click("Trim");
  const std::string message = FailureAt(__LINE__ - 1);
  EXPECT_THAT(message, HasSubstr("in vain for the enabled control \"Trim\""));
  // The message ends with the picture's path, after the 4 characters of the last "See ". Removing
  // the file proves that it existed and also tidies up.
  EXPECT_TRUE(std::filesystem::remove(message.substr(message.rfind("See ") + 4))) << message;
}

TEST_F(ScriptTest, AnAlertThatNobodyExpectsIsNotAnsweredBlindly) {
  tools.onDown = [] { ShowMessageBox("", "Disk full"); };
  // The first box is expected before it is answered and the second is not, so the Return queued
  // last must fail. With an hour of patience, the failure cannot be a mere timeout.
  script.Patience(1h).Click("Crop").ExpectText("Disk full").Press(Key::kReturn).Click("Crop");
  script.Press(Key::kReturn);
  EXPECT_THAT(FailureAt(__LINE__ - 1), HasSubstr("no step expects"));
}

TEST_F(ScriptTest, AnAlertAfterTheLastStepFailsAtOnce) {
  tools.onDown = [] { ShowMessageBox("", "Disk full"); };
  // The box opens when no step is left to deal with it, and the long patience shows that the
  // script does not wait for one.
  script.Patience(1h).Click("Crop");
  EXPECT_THAT(FailureAt(__LINE__ - 1), HasSubstr("Disk full"));
}

TEST_F(ScriptTest, FollowsATrackerWhoseButtonIsUp) {
  Log corners;
  tools.onDown = [&] {
    // Goes on until a key arrives, also through rounds that bring no event.
    for (std::optional<InputEvent> event; !event || !std::holds_alternative<KeyEvent>(*event);) {
      event = NextTrackerEvent();
      const auto* mouse = event ? std::get_if<MouseEvent>(&*event) : nullptr;
      if (mouse && mouse->clicks > 0)
        corners.push_back(ProbeWindow::Text(tools.FromScreen(mouse->screenPoint)));
    }
  };
  script.Click({tools, {5, 5}}).Click({tools, {5, 60}}).Click({tools, {70, 60}}).Press(Key::kReturn).Run();
  EXPECT_THAT(corners, ElementsAre("5,60", "70,60"));
  EXPECT_THAT(TakeLog(), ElementsAre("Tools down 5,5"));

  // This time no Return follows, so the tracker keeps waiting for its key and the handler does not
  // return.
  script.Patience(20ms).Click({tools, {5, 5}});
  EXPECT_THAT(FailureAt(__LINE__ - 1), HasSubstr("the program to return"));
}

TEST_F(ScriptTest, APenBringsItsPressureAndTipAndTheMouseNeither) {
  std::vector<Pen> seen;
  const InputFilter watcher([&](const InputEvent& event, const InputTarget&) {
    const MouseEvent& mouse = std::get<MouseEvent>(event);
    if (mouse.button != MouseButton::kNone) seen.push_back(mouse.pen);
    return Verdict::kPass;
  });
  script.Stroke({{Spot(tools, {5, 5}), 40}, {Spot(tools, {5, 60}), 200}}, {}, PenTip::kEraser);
  script.Click({tools, {5, 5}}).Run();
  using enum PenTip;
  // The stroke gives a down, a move and an up, the last with pressure 0 but still the eraser; the
  // click gives a plain down and up.
  EXPECT_THAT(seen, ElementsAre(Pen{40, kEraser}, Pen{200, kEraser}, Pen{0, kEraser}, Pen{}, Pen{}));
  EXPECT_TRUE(IsTabletPresent());
}

TEST_F(ScriptTest, TimersAndDragsSeeTheTimeThatTheScriptLetsPass) {
  int ticks = 0;
  Timer timer([&] { ++ticks; });
  Ticks held = 0;
  tools.onDown = [&] {
    // The start is subtracted here and the end added below, so held becomes the length of the
    // drag.
    held = -TickCount();
    while (NextDragEvent().action != MouseEvent::Action::kUp) {
    }
    held += TickCount();
  };
  // A period of 10 ticks fits into 35 three times, at 10, 20 and 30. The timer is stopped before
  // the 600 pass, so they add nothing to the count.
  script.StopClock().Do([&] { timer.Start(10 * kTickLength); }).PassTime(35 * kTickLength);
  script.Do([&] { timer.Stop(); }).MouseDown({tools, {5, 5}}).PassTime(600 * kTickLength).MouseUp().Run();
  EXPECT_EQ(ticks, 3);
  EXPECT_EQ(held, 600);
}

}  // namespace
}  // namespace platform
