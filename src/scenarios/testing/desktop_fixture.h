#pragma once

#include <functional>
#include <list>
#include <optional>
#include <string>
#include <vector>

#include "app/testing/editor_fixture.h"
#include "app/testing/program_process.h"
#include "platform/testing/drag_watch.h"

// A shell command that runs beside the test, in the folder that it is given.
class Neighbour {
public:
  Neighbour(const std::string& command, const std::filesystem::path& folder, const std::string& name);

  // The whole lines that it has printed so far.
  std::string Output() const;
  ProgramProcess& Process() { return process_; }

private:
  std::filesystem::path output_;
  ProgramProcess process_;
};

// The program on a real X server of its own, among other programs. The frame lies in the top left corner, and
// the window of other_program.py to its right. Whatever waits here keeps our loop running.
class DesktopFixture : public EditorFixture {
protected:
  static constexpr LongPoint kInOtherWindow = {200, 1200};

  void SetUp() override;
  void TearDown() override;

  void StartOnDesktop(std::vector<std::string> arguments = {});
  // The command that runs other_program.py.
  static std::string Gtk(const std::string& arguments);

  Neighbour& Launch(const std::string& command);
  // Until its window shows.
  Neighbour& LaunchGtk(const std::string& arguments);
  // To its end; answers what it printed.
  std::string RunCommand(const std::string& command);
  // With the server's own pointer, in small steps through these points of the screen.
  void DragThrough(const std::vector<LongPoint>& points, const std::string& beforeRelease = "");
  // The command that does so.
  static std::string DragCommand(const std::vector<LongPoint>& points, const std::string& beforeRelease = "");
  // Fails the test when that takes absurdly long.
  void WaitFor(const std::function<bool()>& condition, Where = {});

private:
  std::optional<Neighbour> server_;
  std::list<ScopedEnvironment> environment_;
  std::list<Neighbour> neighbours_;
  std::optional<platform::DragWatch> dragWatch_;
};
