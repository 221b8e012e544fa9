#pragma once

#include <sys/types.h>

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

// The binary of that name beside the running test or benchmark.
std::filesystem::path BuiltProgram(const std::string& name = "brevanto");

// A program as a process of its own, with this one's environment. It is killed when this object goes.
class ProgramProcess {
public:
  explicit ProgramProcess(std::vector<std::string> arguments = {},
                          const std::filesystem::path& binary = BuiltProgram());
  ~ProgramProcess();
  ProgramProcess(const ProgramProcess&) = delete;
  ProgramProcess& operator=(const ProgramProcess&) = delete;

  // Until it is painted and has done what its arguments ask for; false if it ends first.
  bool WaitUntilReady();
  void Signal(int number);
  bool HasEnded();
  // Its exit code, or -1 after a signal.
  int WaitForExit();
  // All that it wrote to standard error; waits for its end.
  std::string ErrorOutput();

private:
  void Reap(int options);

  pid_t id_ = 0;
  int ready_ = -1;
  int errors_ = -1;
  std::optional<int> exitCode_;
};
