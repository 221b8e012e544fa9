// What is typed reaches its place also where the desktop, or an input method, has a say in that.

#include <fstream>

#include "codes/commands/fill.h"
#include "codes/commands/layers.h"
#include "codes/framework.h"
#include "document/image/image_document.h"
#include "framework/application/application_base.h"
#include "framework/windows/alert.h"
#include "platform/testing/screen.h"
#include "platform/window.h"
#include "scenarios/testing/desktop_fixture.h"

namespace {

class TypingTest : public DesktopFixture {
protected:
  void SetUp() override {
    DesktopFixture::SetUp();
    // It starts no programs of its own accord, which would outlive the test.
    std::ofstream(home.Path() / "bus.conf")
        << "<busconfig><listen>" << bus_ << "</listen><policy context='default'><allow send_destination='*'/>"
        << "<allow receive_sender='*'/><allow own='*'/><allow user='*'/></policy></busconfig>";
    Launch("dbus-daemon --config-file=bus.conf --nofork");
    WaitFor([&] { return std::filesystem::exists(home.Path() / "bus"); });
  }

  void TearDown() override {
    Abandon();  // it would not survive its desktop
    DesktopFixture::TearDown();
  }

  std::string OnBus(const std::string& command) const {
    return "env GSETTINGS_BACKEND=memory DBUS_SESSION_BUS_ADDRESS=" + bus_ + " " + command;
  }

  // A script that waits for other programs, and for dialogs that they end.
  Script& PatientScript() { return script_.Patience(std::chrono::minutes(5)); }
  static void Show(CommandNumber dialog) {
    platform::Post([=] { Application().DispatchMenuCommand(dialog); });
  }
  static bool IsDialogOver() { return platform::DialogTexts().empty(); }

private:
  Script script_;
  const std::string bus_ = "unix:path=" + (home.Path() / "bus").string();
};

TEST_F(TypingTest, KoreanComesInOrderAndAClickKeepsTheUnfinishedSyllable) {
  Launch(OnBus("ibus-daemon --panel=disable --config=/usr/libexec/ibus-memconf"));
  RunCommand(OnBus("sh -c 'until ibus engine hangul; do sleep 0.1; done'"));
  const ScopedEnvironment inputMethod("QT_IM_MODULE", "ibus");
  StartOnDesktop();
  OpenPhoto({"rg"});
  Play(PatientScript()
           .Do([] { Show(kCmdNewLayer); })
           .ExpectText("Opacity")
           .Do([&] { Launch("xdotool key shift+space type --delay 20 'gksrmf dkssudz'"); })
           .ExpectText("한글 안녕")
           .Do([&] {
             const LongPoint add = platform::Named("Add").OnScreen();
             Launch("xdotool mousemove " + std::to_string(add.h) + " " + std::to_string(add.v) +
                    " mousedown 1");
           })
           .WaitUntil(platform::IsButtonStillDown)
           // The method hands on this key when it has answered the press.
           .Do([&] { Launch("xdotool keydown Insert"); })
           .WaitUntil([] { return platform::IsKeyDown(Key::kInsert); })
           .Do([&] { Launch("xdotool mouseup 1"); })
           .WaitUntil(IsDialogOver));
  EXPECT_EQ(Photo().ImageData()->GetLayerName(1), "한글 안녕ㅋ");
}

// By hand, with scripts/desktop-test: on a busy machine this desktop may drop a key. It gives the keyboard to
// whatever is clicked, and brings windows back without their dialogs.
class WaylandTest : public TypingTest {
protected:
  const std::string kMinimizeButton = "1337 15";  // of a frame that fills the desktop

  void SetUp() override {
    TypingTest::SetUp();
    Launch(
        OnBus("env MUTTER_DEBUG_DUMMY_MODE_SPECS=1400x800 mutter --wayland --nested --no-x11 "
              "--wayland-display=nested"));
    WaitFor([&] { return std::filesystem::exists(home.Path() / "nested"); });
  }

private:
  ScopedEnvironment display_{"WAYLAND_DISPLAY", "nested"};
};

TEST_F(WaylandTest, DISABLED_ADialogHasTheKeysAfterAClickBesideItAndWhenItsOwnerComesBack) {
  const ScopedEnvironment plugin("QT_QPA_PLATFORM", "wayland");
  Start();
  WaitFor([&] { return program->Editor().IsSettled(); });
  const auto showDialog = [] { Show(kCmdOpen); };
  const auto showAlert = [] { platform::Post([] { ShowAlert(kAlertNeedsSelection); }); };
  const std::pair<std::function<void()>, const char*> cases[] = {{showDialog, "Look in"},
                                                                 {showAlert, "Select a part"}};
  for (const auto& [show, text] : cases) {
    Play(PatientScript()
             .Do(show)
             .ExpectText(text)
             .WaitUntil(platform::IsDialogInSight)
             .Do([&] { Launch("xdotool sleep 0.3 mousemove 30 700 click 1 sleep 0.3 key Escape"); })
             .WaitUntil(IsDialogOver));
  }
  Play(PatientScript()
           .Do(showDialog)
           .WaitUntil(platform::IsDialogInSight)
           .Do([&] { Launch("xdotool mousemove " + kMinimizeButton + " click 1"); })
           .WaitUntil(std::not_fn(platform::IsDialogInSight))
           .Do([&] { Launch("xdotool sleep 1 key alt+Tab"); })
           .WaitUntil(platform::IsDialogInSight)
           .Do([&] { Launch("xdotool sleep 0.3 key Escape"); })
           .WaitUntil(IsDialogOver));
}

}  // namespace
