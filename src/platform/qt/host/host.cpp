#include "platform/host.h"

#include <cstdio>
#include <cstdlib>
#include <utility>

#include <QApplication>
#include <QPixmapCache>
#include <QSessionManager>

#include "platform/qt/input/gate.h"
#include "platform/qt/input/input_router.h"
#include "platform/qt/input/loop.h"
#include "platform/qt/qt_text.h"
#include "platform/qt/style/house_style.h"
#include "platform/qt/windows/accessible_content.h"

namespace platform {
namespace {

// Qt aborts, as after a crash, when it cannot reach the display.
void PrintQtMessage(QtMsgType type, const QMessageLogContext&, const QString& message) {
  // The display in memory says this of every window that is raised.
  if (message.startsWith("This plugin does not support")) return;
  std::fprintf(stderr, "%s\n", qUtf8Printable(message));
  if (type == QtFatalMsg && !qt::Gate::Current()) std::_Exit(kExitCodeOfFailedStart);
}

}  // namespace

bool HasDisplay() {
  return !qEnvironmentVariableIsEmpty("DISPLAY") || !qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY") ||
         !qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM");
}

// Qt never sees the command line: it would take a photo named "-style" for its own.
struct Host::Parts {
  explicit Parts(std::string programName) : name(std::move(programName)) {}

  std::string name;
  int argumentCount = 1;
  char* arguments[2] = {name.data(), nullptr};
  QApplication application{argumentCount, arguments};
  qt::Gate gate;
};

Host::Host(const ProgramNames& names) {
  qInstallMessageHandler(PrintQtMessage);
  parts_ = std::make_unique<Parts>(names.file);
  QApplication::setApplicationName(ToQString(names.shown));
  QApplication::setDesktopFileName(ToQString(names.file));
  QApplication::setQuitOnLastWindowClosed(false);
  // The next session would start the program with arguments of Qt's, which it would take for photos.
  QObject::connect(qGuiApp, &QGuiApplication::saveStateRequest,
                   [](QSessionManager& manager) { manager.setRestartHint(QSessionManager::RestartNever); });
  // A stroke needs every point. The X11 plug-in switches this on while the application is made.
  QApplication::setAttribute(Qt::AA_CompressHighFrequencyEvents, false);
  // In kilobytes. It also keeps the icons of closed dialogs, which never come back.
  QPixmapCache::setCacheLimit(1024);
  InstallHouseStyle();
  qt::InstallAccessibleContent();
  qt::StartLoop();
}

Host::~Host() {
  qt::StopLoop();
  qt::ForgetPress();
}

}  // namespace platform
