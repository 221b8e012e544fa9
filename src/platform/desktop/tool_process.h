#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/desktop_tool.h"

namespace platform {

struct ToolRequest {
  std::vector<std::string> arguments;  // the first is the program: a path, or a name to find along PATH
  std::filesystem::path folder{};      // where it works; empty: where we do
  std::map<std::string, std::string> environment{};  // on top of ours
};

// A program that works for us, and ends with this object. No shell sees its arguments, and no call waits
// longer than it is told to. Needs no Host, and may live on any thread.
class ToolProcess {
public:
  // One that cannot be started has ended at once, with kToolDidNotRun.
  explicit ToolProcess(ToolRequest request);
  ~ToolProcess();
  ToolProcess(const ToolProcess&) = delete;
  ToolProcess& operator=(const ToolProcess&) = delete;

  // Returns when there is output to take, when the tool has ended or when the time is over.
  void Wait(std::chrono::milliseconds longest);
  // What has come since the last call, a few megabytes at most. The tool stands still while nobody takes it.
  // After its end, take until nothing comes.
  std::string TakeOutput();
  void EndInput();

  // Nothing while it runs; kToolDidNotRun if it was killed or has crashed.
  std::optional<int> ExitCode();
  // With all that it has started.
  void Kill();
  // It outlives this object, and must end by itself.
  void LetGo();

private:
  int process_ = 0;
  int channel_ = -1;
  bool outputEnded_ = false;
  std::optional<int> exitCode_;
};

struct ToolResult {
  int exitCode = kToolDidNotRun;  // also when the time ran out
  std::string output;
};

inline constexpr std::chrono::seconds kTimeForShortTools{10};

// Runs a tool to its end. `meanwhile` is called some fifty times a second: on the main thread it is the place
// to show progress and to look for Escape. If it fails, the tool is killed.
ToolResult RunTool(ToolRequest request, std::chrono::milliseconds timeLimit = kTimeForShortTools,
                   const std::function<void()>& meanwhile = {});

// Whether a program of that name lies along PATH. Starts nothing.
bool IsToolInstalled(std::string_view name);

}  // namespace platform
