/*
 * Gives a test a desktop of its own: a virtual X server on which the program and other real
 * programs run side by side. SetUp starts the server and sets the environment, so it has to come
 * before StartOnDesktop and Launch; TearDown ends the clients before the server. Other programs
 * run as a Neighbour whose output goes to a file in the home folder. Drags are made by xdotool,
 * while WaitFor keeps the program's own loop running so that it can answer them.
 */
#include "scenarios/testing/desktop_fixture.h"

#include <csignal>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <thread>
#include <utility>

#include "formats/testing/photo_files.h"

namespace {

constexpr std::chrono::minutes kDesktopPatience{5};  // only against hanging
constexpr std::chrono::milliseconds kDesktopRetry{5};
// 700 high and 1000 wide, which leaves 400 pixels of the screen free at the right for other
// windows.
constexpr LongRect kFrameOnDesktop = {0, 0, 700, 1000};

std::string PointerTo(LongPoint point) {
  return " mousemove " + std::to_string(point.h) + " " + std::to_string(point.v) + " sleep 0.04";
}

}  // namespace

// Both exec calls happen in one shell: the first redirects its output, the second puts the command
// in its place, so signals reach the command itself. It starts in the folder, so plain file names
// land there.
Neighbour::Neighbour(const std::string& command, const std::filesystem::path& folder, const std::string& name)
    : output_(folder / name),
      process_({"-c", "cd " + Quoted(folder) + " && exec >" + Quoted(output_) + " && exec " + command},
               "/bin/sh") {}

std::string Neighbour::Output() const {
  std::ifstream file(output_);
  std::string text(std::istreambuf_iterator<char>(file), {});
  // Drops a last line that is still being written: "ready\nhal" becomes "ready\n". Without any
  // line break rfind gives npos, and npos + 1 is 0, so the text is empty.
  text.resize(text.rfind('\n') + 1);
  return text;
}

void DesktopFixture::SetUp() {
  server_.emplace("Xvfb -displayfd 1 -screen 0 1400x800x24 -nolisten tcp -noreset", home.Path(), "display");
  // The server picks a free display number and writes it as a line. Output shows whole lines only,
  // so the number is never read half written. A server that fails to start ends the wait too.
  WaitFor([&] { return !server_->Output().empty() || server_->Process().HasEnded(); });
  ASSERT_FALSE(server_->Process().HasEnded()) << server_->Process().ErrorOutput();
  environment_.emplace_back("DISPLAY", ":" + std::to_string(std::stoi(server_->Output())));
  environment_.emplace_back("QT_QPA_PLATFORM", "xcb");
  environment_.emplace_back("QT_XCB_GL_INTEGRATION", "none");
  // No bus answers at this address, so the programs stay away from the session of whoever runs the
  // tests.
  environment_.emplace_back("DBUS_SESSION_BUS_ADDRESS", "disabled:");
  environment_.emplace_back("NO_AT_BRIDGE", "1");
}

void DesktopFixture::TearDown() {
  neighbours_.clear();
  dragWatch_.reset();
  Abandon();
  // So that it takes its socket away.
  server_->Process().Signal(SIGTERM);
  server_->Process().WaitForExit();
}

void DesktopFixture::StartOnDesktop(std::vector<std::string> arguments) {
  Start(std::move(arguments));
  program->Frame().SetPlacement({kFrameOnDesktop});
  WaitFor([&] { return program->Editor().IsSettled(); });
  // Notes a welcome when two questions in a row are at most a pixel apart, as when DragCommand
  // stirs the pointer on one spot. Longer strides do not count, nor does a first question inside
  // the screen, since askedAt starts at {-9, -9}.
  dragWatch_.emplace([this, askedAt = LongPoint{-9, -9}](LongPoint place) mutable {
    const LongPoint way = place - std::exchange(askedAt, place);
    if (std::abs(way.v) + std::abs(way.h) <= 1) std::ofstream(home.Path() / "welcome");
  });
}

std::string DesktopFixture::Gtk(const std::string& arguments) {
  return Quoted(BuiltProgram("other_program.py")) + " " + arguments;
}

Neighbour& DesktopFixture::Launch(const std::string& command) {
  return neighbours_.emplace_back(command, home.Path(), "output-" + std::to_string(neighbours_.size()));
}

Neighbour& DesktopFixture::LaunchGtk(const std::string& arguments) {
  Neighbour& other = Launch(Gtk(arguments));
  WaitFor([&] { return other.Output().starts_with("ready\n") || other.Process().HasEnded(); });
  EXPECT_FALSE(other.Process().HasEnded()) << other.Process().ErrorOutput();
  return other;
}

std::string DesktopFixture::RunCommand(const std::string& command) {
  ProgramProcess& process = Launch(command).Process();
  const Neighbour& launched = neighbours_.back();
  WaitFor([&] { return process.HasEnded(); });
  // A command that outlasted WaitFor is ended here, as WaitForExit would otherwise go on waiting
  // for it.
  process.Signal(SIGKILL);
  EXPECT_EQ(process.WaitForExit(), 0) << command << "\n" << process.ErrorOutput();
  return launched.Output();
}

void DesktopFixture::DragThrough(const std::vector<LongPoint>& points, const std::string& beforeRelease) {
  RunCommand(DragCommand(points, beforeRelease));
}

// Needs at least one point. Each leg is made in eight strides, multiplied before they are divided,
// so the last lands exactly on its end: 30 pixels give 3, 7, 11 and so on up to 30.
std::string DesktopFixture::DragCommand(const std::vector<LongPoint>& points,
                                        const std::string& beforeRelease) {
  constexpr int kSteps = 8;
  std::string command = "rm -f welcome; xdotool" + PointerTo(points.front()) + " mousedown 1 sleep 0.2";
  for (size_t index = 1; index < points.size(); ++index) {
    const LongPoint end = points[index];
    const LongPoint way = end - points[index - 1];
    for (int step = 1; step <= kSteps; ++step)
      command += PointerTo(points[index - 1] + LongPoint{way.v * step / kSteps, way.h * step / kSteps});
    // Two programs talk before a drop can be made. They do so only while the pointer moves.
    const std::string stir = "xdotool" + PointerTo(end + LongPoint{0, 1}) + PointerTo(end);
    // Stirs until the program has noted its welcome. The last stir is a new xdotool call left open
    // at its end, which takes up the further legs, beforeRelease and the mouseup.
    if (index == 1) command += "; until [ -e welcome ]; do " + stir + "; done; " + stir;
  }
  return "sh -c " + Quoted(command + " " + beforeRelease + " mouseup 1 sleep 0.1");
}

void DesktopFixture::WaitFor(const std::function<bool()>& condition, Where where) {
  const auto end = std::chrono::steady_clock::now() + kDesktopPatience;
  const auto isOver = [&] { return condition() || std::chrono::steady_clock::now() > end; };
  if (program) {
    // Does nothing but wake the loop, so that the condition is asked again even when no event
    // arrives, as with a file written by another program.
    platform::Timer retry([] {});
    retry.Start(kDesktopRetry);
    program->Editor().RunLoopUntil(isOver);
  } else {
    while (!isOver()) std::this_thread::sleep_for(kDesktopRetry);
  }
  // The wait may have ended because time ran out, so the condition is asked once more. The failure
  // is reported at the caller's line and does not stop the test.
  if (!condition()) ADD_FAILURE_AT(where.file_name(), int(where.line())) << "This never came true.";
}
