/*
 * Runs a program over a socket pair and looks at short intervals for its output and its end.
 * exitCode_ doubles as the state: once it is set, the process is neither asked for nor killed
 * again. RunTool drives a ToolProcess in turns: look for the end, take output, call the caller,
 * wait a little.
 */
#include "platform/desktop/tool_process.h"

#include <poll.h>
#include <signal.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdlib>
#include <sstream>
#include <thread>
#include <utility>

#include "platform/desktop/spawn.h"

namespace platform {
namespace {

using ToolClock = std::chrono::steady_clock;

constexpr std::chrono::milliseconds kLookForEnd{2};
constexpr std::chrono::milliseconds kTurnOfCaller{20};
// A process that hangs in a driver does not even end when it is killed.
constexpr std::chrono::milliseconds kTimeToDie{200};
constexpr size_t kLargestOutputAtOnce = 4 << 20;

}  // namespace

ToolProcess::ToolProcess(ToolRequest request) {
  // Not a pipe: the tool's end is both its input and its output.
  std::array<int, 2> ends{};
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends.data()) == 0) {
    channel_ = ends[0];
    process_ = SpawnApart(std::move(request), ends[1]).value_or(0);
    // While we held this end open too, the output would never seem to end.
    close(ends[1]);
  }
  // With the code set, Kill returns early; a process number of 0 would there mean our own group.
  if (process_ == 0) exitCode_ = kToolDidNotRun;
}

ToolProcess::~ToolProcess() {
  Kill();
  if (channel_ >= 0) close(channel_);
}

// The end of the output does not tell the end of the tool: what it has started may hold the channel open.
void ToolProcess::Wait(std::chrono::milliseconds longest) {
  const auto end = ToolClock::now() + longest;
  // poll skips a negative descriptor. An ended channel would count as ready at once and turn the
  // wait into a busy loop.
  pollfd output{.fd = outputEnded_ ? -1 : channel_, .events = POLLIN, .revents = 0};
  while (!ExitCode() && ToolClock::now() < end) {
    if (poll(&output, 1, static_cast<int>(kLookForEnd.count())) > 0) return;
  }
}

std::string ToolProcess::TakeOutput() {
  std::string output;
  std::array<char, 1 << 16> buffer;
  // The limit is checked before each read, so the last one may exceed it by up to 64 KiB.
  while (!outputEnded_ && output.size() < kLargestOutputAtOnce) {
    const ssize_t count = recv(channel_, buffer.data(), buffer.size(), MSG_DONTWAIT);
    if (count < 0 && (errno == EAGAIN || errno == EINTR)) break;
    // 0 is the regular end; an error other than the two above ends the output as well.
    outputEnded_ = count <= 0;
    if (count > 0) output.append(buffer.data(), count);
  }
  return output;
}

void ToolProcess::EndInput() {
  // Closes one direction only: the tool reads an end of file, and its output still comes through.
  shutdown(channel_, SHUT_WR);
}

std::optional<int> ToolProcess::ExitCode() {
  if (!exitCode_) exitCode_ = CollectExitCode(process_);
  return exitCode_;
}

void ToolProcess::Kill() {
  if (ExitCode()) return;
  // The minus addresses the whole process group that SpawnApart gave the tool.
  kill(-process_, SIGKILL);
  const auto end = ToolClock::now() + kTimeToDie;
  while (!ExitCode() && ToolClock::now() < end) std::this_thread::sleep_for(kLookForEnd);
  // Replaces whatever code was collected, and gives up on a process that has not ended in time.
  exitCode_ = kToolDidNotRun;
}

void ToolProcess::LetGo() {
  // Makes the destructor's Kill do nothing.
  exitCode_ = kToolDidNotRun;
}

ToolResult RunTool(ToolRequest request, std::chrono::milliseconds timeLimit,
                   const std::function<void()>& meanwhile) {
  const auto end = ToolClock::now() + timeLimit;
  ToolProcess tool(std::move(request));
  tool.EndInput();
  ToolResult result;
  while (ToolClock::now() < end) {
    // Asked before the output is taken: what the tool wrote before its end is then already in the
    // channel. The other way round, its last words could be lost.
    const std::optional<int> exitCode = tool.ExitCode();
    const std::string output = tool.TakeOutput();
    result.output += output;
    if (exitCode && output.empty()) {
      result.exitCode = *exitCode;
      break;
    }
    if (meanwhile) meanwhile();
    tool.Wait(kTurnOfCaller);
  }
  // When the time is over, the code is still kToolDidNotRun, the output so far is kept, and the
  // destructor kills the tool.
  return result;
}

bool IsToolInstalled(std::string_view name) {
  const char* path = std::getenv("PATH");
  std::istringstream folders(path ? path : "/bin:/usr/bin");
  for (std::string folder; std::getline(folders, folder, ':');) {
    const std::filesystem::path program = std::filesystem::path(folder) / name;
    std::error_code ignored;
    // A folder can pass the check for X_OK too, hence the one for a regular file.
    if (std::filesystem::is_regular_file(program, ignored) && access(program.c_str(), X_OK) == 0) return true;
  }
  return false;
}

}  // namespace platform
