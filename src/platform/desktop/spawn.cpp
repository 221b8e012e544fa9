/*
 * Starts a program with its own streams, folder, environment and session, and later collects its
 * exit code without waiting. An ended process keeps its number until CollectExitCode has seen it;
 * after that the number may belong to another and must not be used.
 */
#include "platform/desktop/spawn.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>

namespace platform {
namespace {

// The pointers are borrowed: `texts` must outlive them unchanged. The null marks the end of the
// list.
std::vector<char*> PointersTo(std::vector<std::string>& texts) {
  std::vector<char*> pointers;
  for (std::string& text : texts) pointers.push_back(text.data());
  pointers.push_back(nullptr);
  return pointers;
}

std::vector<std::string> OurEnvironmentWith(const std::map<std::string, std::string>& changes) {
  std::vector<std::string> entries;
  for (char** entry = environ; *entry; ++entry) {
    const std::string text = *entry;
    // Drops what is about to be replaced, so that a changed HOME does not appear twice.
    if (!changes.contains(text.substr(0, text.find('=')))) entries.push_back(text);
  }
  for (const auto& [name, value] : changes) entries.push_back(name + "=" + value);
  return entries;
}

}  // namespace

std::optional<pid_t> SpawnApart(ToolRequest request, std::optional<int> channel) {
  if (request.arguments.empty()) return std::nullopt;
  std::vector<std::string> environment = OurEnvironmentWith(request.environment);

  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  for (const int stream : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO}) {
    if (channel && stream != STDERR_FILENO) {
      // The duplicate does not inherit close-on-exec, so a channel that has this flag reaches the
      // tool only as its input and output.
      posix_spawn_file_actions_adddup2(&files, *channel, stream);
    } else {
      posix_spawn_file_actions_addopen(&files, stream, "/dev/null", O_RDWR, 0);
    }
  }
  if (!request.folder.empty()) posix_spawn_file_actions_addchdir_np(&files, request.folder.c_str());
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  // The new session also makes a process group with the number of the process, which
  // ToolProcess::Kill relies on.
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
  pid_t process = 0;
  const int error = posix_spawnp(&process, request.arguments.front().c_str(), &files, &attributes,
                                 PointersTo(request.arguments).data(), PointersTo(environment).data());
  posix_spawnattr_destroy(&attributes);
  posix_spawn_file_actions_destroy(&files);
  return error == 0 ? std::optional(process) : std::nullopt;
}

std::optional<int> CollectExitCode(pid_t process) {
  int status = 0;
  const pid_t ended = waitpid(process, &status, WNOHANG);
  // 0 means that it still runs. An error or a death by signal counts as kToolDidNotRun.
  if (ended == 0) return std::nullopt;
  return ended > 0 && WIFEXITED(status) ? WEXITSTATUS(status) : kToolDidNotRun;
}

}  // namespace platform
