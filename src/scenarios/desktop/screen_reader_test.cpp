// For people who don't see the screen.

#include <optional>

#include "formats/testing/photo_files.h"
#include "scenarios/testing/desktop_fixture.h"

namespace {

// Gives each test a session bus of its own, over which the program and the reading script find
// each other. The variables must be set before StartOnDesktop, since the program looks at them
// when it starts.
class ScreenReaderTest : public DesktopFixture {
protected:
  void SetUp() override {
    DesktopFixture::SetUp();
    const Neighbour& bus = Launch("dbus-daemon --session --nofork --print-address");
    WaitFor([&] { return !bus.Output().empty(); });
    const std::string address = bus.Output();
    // The daemon prints its address as a line, and the line end must not get into the variable.
    bus_.emplace("DBUS_SESSION_BUS_ADDRESS", address.substr(0, address.find('\n')));
    // Qt otherwise offers its windows to assistive tools only when the desktop says that one is
    // running.
    isWanted_.emplace("QT_LINUX_ACCESSIBILITY_ALWAYS_ON", "1");
  }

private:
  std::optional<ScopedEnvironment> bus_;
  std::optional<ScopedEnvironment> isWanted_;
};

TEST_F(ScreenReaderTest, OpensLightensAndSavesAPhotoByWhatTheScreenTells) {
  const std::filesystem::path dull = home.Path() / "dull.bmp";
  const std::filesystem::path light = home.Path() / "light.bmp";
  // The grey is 0x60, or 96 of 255, which leaves room to become lighter.
  RunCommand("gm convert -size 60x20 xc:#606060 " + Quoted(dull));
  StartOnDesktop();
  // In one go, since our loop does not return from a dialog before it is closed.
  const std::string said =
      RunCommand(Quoted(BuiltProgram("screen_reader.py")) +
                 " press 'push button' 'Open or scan a photo' press 'push button' Open… write text Name " +
                 Quoted(dull) +
                 " press 'push button' Open press 'radio button' Improve press 'push button' Brightness…"
                 " set slider Brightness 50 press 'push button' OK press 'radio button' 'Print & share'"
                 " press 'push button' Save write text Name " +
                 Quoted(light) + " press 'push button' Save");
  ASSERT_FALSE(HasFailure()) << said;
  EXPECT_THAT(said, testing::HasSubstr("slider “Brightness” in “Brightness and Contrast”\n"));

  // The file can exist before it is completely written, so the photo must also count as saved.
  WaitFor([&] { return std::filesystem::exists(light) && !Photo().NeedsSaving(); });
  EXPECT_GT(RunCommand(Gtk("describe light.bmp")), "60x20 70") << "It is as dark as before.";
}

}  // namespace
