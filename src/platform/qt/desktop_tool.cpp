#include "platform/desktop_tool.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <optional>
#include <utility>

#include <QCoreApplication>
#include <QTimer>

#include "platform/event_loop.h"

namespace platform {
namespace {

constexpr std::chrono::milliseconds kFirstLookAtTool{10};
constexpr std::chrono::milliseconds kRarestLookAtTool{2000};

// Not a QProcess, which would kill the user's browser when we end.
std::optional<pid_t> SpawnApart(std::vector<std::string> arguments) {
  std::vector<char*> pointers;
  for (std::string& argument : arguments) pointers.push_back(argument.data());
  pointers.push_back(nullptr);

  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  for (const int stream : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO}) {
    posix_spawn_file_actions_addopen(&files, stream, "/dev/null", O_RDWR, 0);
  }
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
  pid_t process = 0;
  const int error = posix_spawnp(&process, pointers.front(), &files, &attributes, pointers.data(), environ);
  posix_spawnattr_destroy(&attributes);
  posix_spawn_file_actions_destroy(&files);
  return error == 0 ? std::optional(process) : std::nullopt;
}

}  // namespace

void StartDesktopTool(const std::vector<std::string>& arguments, std::function<void(int exitCode)> onEnd) {
  const std::optional<pid_t> process = SpawnApart(arguments);
  if (!process) return Post([onEnd = std::move(onEnd)] { onEnd(kToolDidNotRun); });

  auto* watch = new QTimer(QCoreApplication::instance());
  QObject::connect(watch, &QTimer::timeout, [watch, process, onEnd = std::move(onEnd)] {
    int status = 0;
    const pid_t ended = waitpid(*process, &status, WNOHANG);
    if (ended == 0) return watch->setInterval(std::min(2 * watch->intervalAsDuration(), kRarestLookAtTool));
    const int exitCode = ended > 0 && WIFEXITED(status) ? WEXITSTATUS(status) : kToolDidNotRun;
    Post([onEnd, exitCode] { onEnd(exitCode); });
    watch->stop();
    watch->deleteLater();
  });
  watch->start(kFirstLookAtTool);
}

}  // namespace platform
