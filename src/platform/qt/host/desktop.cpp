/*
 * Answers questions about screens, activity and held keys from Qt, and places the overlay on the
 * frame. Screens are described afresh at each call, and the main one is that of the frame, or the
 * primary screen while there is no frame.
 */
#include "platform/desktop.h"

#include <QApplication>
#include <QScreen>

#include "platform/desktop_tool.h"
#include "platform/frame.h"
#include "platform/qt/input/gate.h"
#include "platform/qt/input/keys.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/windows/frame_peer.h"

namespace platform {
namespace {

Screen Describe(const QScreen& screen) {
  return {FromQt(screen.geometry()), FromQt(screen.availableGeometry()), screen.devicePixelRatio()};
}

}  // namespace

Screen MainScreen() {
  return Describe(Frame::Current() ? *Frame::Current()->Peer().screen() : *QGuiApplication::primaryScreen());
}

Screen ScreenOf(const LongRect& screenRect) {
  const auto share = [&](const Screen& screen) {
    const LongRect common = screen.bounds.Intersect(screenRect);
    return int64_t{common.Width()} * common.Height();
  };
  Screen best = MainScreen();
  for (const QScreen* candidate : QGuiApplication::screens()) {
    // Only a larger share replaces the best so far, so in a tie the main screen wins.
    if (const Screen screen = Describe(*candidate); share(screen) > share(best)) best = screen;
  }
  return best;
}

LongPoint LargestDialogSize() {
  // The desktop does not tell beforehand what its title bar and borders take.
  constexpr LongPoint kRoomForBorders = {38, 8};
  // Vertical comes first: a usable area 1040 high and 1920 wide leaves 1002 by 1912.
  return MainScreen().usable.Size() - kRoomForBorders;
}

bool IsProgramActive() {
  return qt::Gate::Current() && QGuiApplication::applicationState() == Qt::ApplicationActive;
}

Modifiers QueryHeldModifiers() {
  // Asks for the keys held now, not as of the last event that Qt handled.
  return qt::ModifiersFromQt(QGuiApplication::queryKeyboardModifiers());
}

void Beep() {
  if (qt::Gate::Current()) QApplication::beep();
}

// Qt's own call starts the same tool, but does not look at how it ends.
void OpenWebAddress(const std::string& address, std::function<void()> onFailure) {
  StartDesktopTool({"xdg-open", address}, [onFailure = std::move(onFailure)](int exitCode) {
    if (exitCode != 0) onFailure();
  });
}

void ShowOverlay(const Region& screenArea) {
  if (!Frame::Current()) return;
  qt::FramePeer& frame = Frame::Current()->Peer();
  // Shifts screen coordinates to the frame's own: with the frame's corner at 100, 50 the offset is
  // -100, -50.
  frame.GetOverlay().SetArea(ToQRegion(screenArea).translated(frame.mapFromGlobal(QPoint())));
}

void HideOverlay() {
  ShowOverlay({});
}

}  // namespace platform
