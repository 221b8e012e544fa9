// The program as a file manager starts it, on a desktop that keeps other programs from taking the keyboard.

#include "formats/testing/photo_files.h"
#include "scenarios/testing/desktop_fixture.h"

namespace {

class FileManagerTest : public DesktopFixture {
protected:
  void WaitForActiveWindow(const std::string& name) {
    RunCommand("sh -c 'until xdotool getactivewindow getwindowname | grep " + name +
               "; do sleep 0.05; done'");
  }
};

TEST_F(FileManagerTest, APhotoOpenedThereBringsTheRunningProgramForward) {
  Launch("metacity");
  ProgramProcess running;
  ASSERT_TRUE(running.WaitUntilReady());
  LaunchGtk("launch " + Quoted(BuiltProgram()));
  RunCommand("xdotool search --name other_program windowactivate");
  WaitForActiveWindow("other_program");
  RunCommand("xdotool mousemove " + std::to_string(kInOtherWindow.h) + " " +
             std::to_string(kInOtherWindow.v) + " click 1");
  WaitForActiveWindow("Quillamoren");
}

}  // namespace
