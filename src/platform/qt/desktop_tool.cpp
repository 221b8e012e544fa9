/*
 * Starts a tool apart from the program and looks for its end with a timer instead of blocking on
 * it; `onEnd` is posted, also when the start fails.
 */
#include "platform/desktop_tool.h"

#include <optional>
#include <utility>

#include <QCoreApplication>
#include <QTimer>

#include "platform/desktop/spawn.h"
#include "platform/event_loop.h"

namespace platform {
namespace {

constexpr std::chrono::milliseconds kFirstLookAtTool{10};
constexpr std::chrono::milliseconds kRarestLookAtTool{2000};

}  // namespace

// Not a QProcess, which would kill the user's browser when we end.
void StartDesktopTool(const std::vector<std::string>& arguments, std::function<void(int exitCode)> onEnd) {
  const std::optional<pid_t> process = SpawnApart({arguments});
  if (!process) return Post([onEnd = std::move(onEnd)] { onEnd(kToolDidNotRun); });

  auto* watch = new QTimer(QCoreApplication::instance());
  QObject::connect(watch, &QTimer::timeout, [watch, process, onEnd = std::move(onEnd)] {
    const std::optional<int> exitCode = CollectExitCode(*process);
    // Each look without a result doubles the wait: 10, 20, 40 and so on to 1280, then 2000
    // milliseconds.
    if (!exitCode) return watch->setInterval(std::min(2 * watch->intervalAsDuration(), kRarestLookAtTool));
    Post([onEnd, exitCode] { onEnd(*exitCode); });
    watch->stop();
    // Not a plain delete, as this runs inside the timer's own signal.
    watch->deleteLater();
  });
  watch->start(kFirstLookAtTool);
}

}  // namespace platform
