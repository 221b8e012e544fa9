#include "platform/session.h"

#include <signal.h>
#include <sys/eventfd.h>

#include <tuple>
#include <utility>

#include <QGuiApplication>
#include <QSessionManager>

#include "core/failure.h"
#include "platform/event_loop.h"
#include "platform/frame.h"
#include "platform/qt/input/loop.h"

namespace platform {
namespace {

// Readable after a signal. Never closed, for a handler may be running on any thread.
int SignalDescriptor() {
  static const int descriptor = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
  return descriptor;
}

void NoteSignal(int) {
  eventfd_write(SignalDescriptor(), 1);
}

// Catches a signal once, so that the next one ends a program that hangs. None that whoever started the
// program wanted ignored.
class CaughtSignal {
public:
  CaughtSignal(int number) : number_(number) {
    sigaction(number_, nullptr, &before_);
    CatchNext();
  }
  ~CaughtSignal() { sigaction(number_, &before_, nullptr); }
  void CatchNext() const {
    struct sigaction action = {};
    action.sa_handler = NoteSignal;
    action.sa_flags = SA_RESETHAND | SA_RESTART;
    if (before_.sa_handler != SIG_IGN) sigaction(number_, &action, nullptr);
  }
  CaughtSignal(const CaughtSignal&) = delete;
  CaughtSignal& operator=(const CaughtSignal&) = delete;

private:
  int number_;
  struct sigaction before_ = {};
};

}  // namespace

class SessionWatch::Parts : public QObject {
public:
  explicit Parts(SessionHandlers handlers) : handlers_(std::move(handlers)) {
    connect(qGuiApp, &QGuiApplication::commitDataRequest, this, &Parts::AnswerLogout, Qt::DirectConnection);
  }

private:
  // The desktop takes the return from this call for its answer, so here alone the program runs inside Qt.
  void AnswerLogout(QSessionManager& manager) {
    bool mayEnd = false;
    std::ignore = Protect([&] {
      qt::RunIfLoopRests([&] {
        mayEnd = !handlers_.hasOpenWork() || (manager.allowsInteraction() && handlers_.closeOpenWork());
        handlers_.saveState();
      });
    });
    // A desktop that lets nobody ask, or only takes note of what is running, cannot be stopped either.
    if (!mayEnd && manager.allowsInteraction()) manager.cancel();
  }

  void AnswerSignal() {
    eventfd_t count = 0;
    if (eventfd_read(SignalDescriptor(), &count) != 0) return;
    handlers_.saveState();
    if (Frame::Current()) Frame::Current()->OnCloseRequest();
    // The user has answered, and may have cancelled.
    for (const CaughtSignal& signal : signals_) signal.CatchNext();
  }

  SessionHandlers handlers_;
  DescriptorWatch watch_{SignalDescriptor(), [this] { AnswerSignal(); }};
  CaughtSignal signals_[3] = {SIGTERM, SIGINT, SIGHUP};
};

SessionWatch::SessionWatch(SessionHandlers handlers) : parts_(std::make_unique<Parts>(std::move(handlers))) {}

SessionWatch::~SessionWatch() = default;

}  // namespace platform
