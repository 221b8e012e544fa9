/*
 * Places the parts of the main window and turns what Qt reports about it into calls to the
 * program. Resizing, docked windows, the status line and a change of layout all lead to LayOut,
 * which gives the other parts their places and the work area what is left. Calls to the program
 * mostly go through PostToFrame rather than straight from an event handler. KeepOnScreen corrects
 * the frame's place after the first paint, after a return from a state that fills the screen, and
 * when the usable part of its screen changes.
 */
#include "platform/qt/windows/frame_peer.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include <QCloseEvent>
#include <QGuiApplication>
#include <QPainter>
#include <QScreen>
#include <QTimer>
#include <QWindow>

#include "platform/desktop.h"
#include "platform/qt/bridge.h"
#include "platform/qt/input/loop.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/style/house_style.h"
#include "platform/qt/windows/desktop_peer.h"
#include "platform/qt/windows/docked_peer.h"

namespace platform::qt {
namespace {

constexpr QSize kSmallestSize(480, 320);
constexpr QSize kFirstSize(1200, 800);
constexpr Qt::WindowStates kFillsScreen = Qt::WindowMaximized | Qt::WindowFullScreen;

// Under Wayland the screen is told with what the desktop's panels cover, and only the desktop places the
// frame. One this high would reach out of sight, so it is better maximised.
bool ReachesUnderPanels(const LongRect& bounds) {
  // With a usable height of 1000, a frame 910 high keeps its bounds and one 911 high is maximised.
  constexpr int32_t kRoomOfPanelsAndCaption = 90;
  return IsWaylandDesktop() && bounds.Height() + kRoomOfPanelsAndCaption > MainScreen().usable.Height();
}

}  // namespace

FramePeer::FramePeer() {
  // Qt then leaves the background alone; paintEvent must fill every part it is asked for.
  setAttribute(Qt::WA_OpaquePaintEvent);
  setMinimumSize(kSmallestSize);
  resize(kFirstSize.boundedTo(ToQSize(MainScreen().usable.Size())));
  workArea_.setFocus();
  LayOut();

  for (const QScreen* screen : QGuiApplication::screens()) WatchScreen(screen);
  connect(qGuiApp, &QGuiApplication::screenAdded, this, &FramePeer::WatchScreen);
  connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, &FramePeer::NoteProgramActivation);
}

InputTarget::Part FramePeer::PartOf(const QWidget& widget) const {
  // The menu bar counts through the widgets inside it, the other two parts as themselves.
  if (menuBar_.isAncestorOf(&widget)) return InputTarget::Part::kMenuBar;
  if (&widget == &workArea_) return InputTarget::Part::kWorkArea;
  return &widget == &statusLine_ ? InputTarget::Part::kStatusLine : InputTarget::Part::kNone;
}

void FramePeer::Dock(DockedPeer& peer) {
  docked_.push_back(&peer);
  // Columns come first, whatever the order of docking, so they get the full height and strips
  // share the width that is left. Within each kind the order of docking stays.
  std::ranges::stable_partition(docked_,
                                [](const DockedPeer* p) { return p->Style().kind == WindowKind::kColumn; });
}

void FramePeer::Undock(DockedPeer& peer) {
  std::erase(docked_, &peer);
}

FramePlacement FramePeer::Placement() const {
  // The window's own geometry is that of the full screen now, so the bounds saved on entering it
  // are the answer.
  if (layout_ != FrameLayout::kWindow) return beforeFullScreen_;
  const QRect normal = normalGeometry();
  return {.bounds = FromQt(normal.isValid() ? normal : geometry()), .maximized = isMaximized()};
}

void FramePeer::SetPlacement(const FramePlacement& placement) {
  // Back to normal first, so that the bounds are taken as those of the normal window, to which it
  // returns after being maximised.
  setWindowState(Qt::WindowNoState);
  setGeometry(ToQRect(placement.bounds));
  if (placement.maximized || ReachesUnderPanels(placement.bounds)) setWindowState(Qt::WindowMaximized);
  LayOut();
}

void FramePeer::SetFrameLayout(FrameLayout layout) {
  if (layout == layout_) return;
  // Must come before layout_ changes. Between two full-screen layouts Placement() answers the
  // saved value itself, which thus survives.
  beforeFullScreen_ = Placement();
  layout_ = layout;
  const bool isFullScreen = layout != FrameLayout::kWindow;
  isFullScreen ? setWindowState(Qt::WindowFullScreen) : SetPlacement(beforeFullScreen_);
  // A switch between two full-screen layouts leaves the window's size alone, so no resize event
  // would do this.
  LayOut();
  workArea_.SetFullScreen(isFullScreen);
}

// What a layout has no room for lies just beyond the edge: a hidden menu bar would lose its mnemonics.
void FramePeer::LayOut() {
  LongRect room = FromQt(rect());
  overlay_.setGeometry(rect());
  if (layout_ != FrameLayout::kFullScreen) room.top = look::kMenuBarHeight;
  menuBar_.setGeometry(0, room.top - look::kMenuBarHeight, width(), look::kMenuBarHeight);
  if (layout_ == FrameLayout::kWindow && !statusLine_.isHidden()) {
    room.bottom -= StatusLine::kHeight + kSeparator;
  }
  // Where no room was taken off, this is below the edge: at 801 in a frame 800 high.
  statusLine_.setGeometry(0, room.bottom + kSeparator, width(), StatusLine::kHeight);
  for (DockedPeer* peer : docked_) {
    if (layout_ == FrameLayout::kFullScreen) {
      // Moved down by the frame's whole height, out of sight, but still with a proper size. The
      // room is not reduced, so the work area gets everything.
      peer->LayOutIn(room + LongPoint{height(), 0});
    } else {
      room = peer->LayOutIn(room);
    }
  }

  // Compared before SetBounds changes the size. A work area that just moves is not reported.
  const bool resized = room.Size() != FromQt(workArea_.size());
  workArea_.SetBounds(room);
  if (resized) PostToFrame([](Frame& frame) { frame.OnWorkAreaResize(); });
}

void FramePeer::RefreshMenus() {
  // The program may destroy the Frame in this call; the menu bar must last until its titles are
  // read.
  const auto alive = shared_from_this();
  Frame::Current()->OnRefreshMenus();
  menuBar_.ReadTitles();
}

bool FramePeer::event(QEvent* event) {
  if (event->type() == QEvent::ScreenChangeInternal) NoteScreenChange();
  return QWidget::event(event);
}

void FramePeer::paintEvent(QPaintEvent* event) {
  QPainter painter(this);
  // The line colour remains visible in the gaps of kSeparator between the parts.
  for (const QRect& part : event->region()) painter.fillRect(part, ToQColor(look::kLine));
  if (std::exchange(painted_, true)) return;
  PostToFrame([](Frame& frame) {
    frame.Peer().KeepOnScreen();
    frame.OnFirstPaint();
  });
}

void FramePeer::changeEvent(QEvent* event) {
  // The screen may have got smaller meanwhile. Desktops tell of the frame's place before or after this.
  const bool isStateChange = event->type() == QEvent::WindowStateChange;
  if (isStateChange && static_cast<QWindowStateChangeEvent*>(event)->oldState() & kFillsScreen) {
    // Lets the next resize that comes from the desktop check the place once more, in case the
    // final bounds arrive after this event.
    restoring_ = windowState() == Qt::WindowNoState;
    PostToFrame([](Frame& frame) { frame.Peer().KeepOnScreen(); });
  }
  // A click beside an alert has taken the keyboard from it.
  if (event->type() == QEvent::ActivationChange && isActiveWindow() && DesktopPeer::IsBlocked(*this))
    PostNotice(this, [] {
      // Asked for anew here, as the dialog in front may have changed or closed since.
      if (QWidget* front = DesktopPeer::Front()) front->activateWindow();
    });
  QWidget::changeEvent(event);
}

void FramePeer::resizeEvent(QResizeEvent* event) {
  if (event->spontaneous()) HoldDrawing(*this);
  LayOut();
  // The order of the test matters: a resize by our own code must not use up restoring_.
  if (event->spontaneous() && std::exchange(restoring_, false))
    PostToFrame([](Frame& frame) { frame.Peer().KeepOnScreen(); });
}

void FramePeer::closeEvent(QCloseEvent* event) {
  // Otherwise Qt would hide the window. Whether to close is up to the program, which is not asked
  // while a dialog blocks the frame.
  event->ignore();
  if (!DesktopPeer::IsBlocked(*this)) PostToFrame([](Frame& frame) { frame.OnCloseRequest(); });
}

bool FramePeer::focusNextPrevChild(bool) {
  // Keeps Qt from moving the focus between the frame's parts with the Tab key.
  return false;
}

void FramePeer::WatchScreen(const QScreen* screen) {
  const auto changed = [this, screen] {
    // Compared when the signal comes, not when connecting, since the frame may have moved to
    // another screen by then.
    if (screen == this->screen()) NoteScreenChange();
  };
  connect(screen, &QScreen::geometryChanged, this, changed);
  connect(screen, &QScreen::logicalDotsPerInchChanged, this, changed);
  connect(screen, &QScreen::availableGeometryChanged, this, [this, screen] {
    if (screen != this->screen()) return;
    KeepOnScreen();
    for (DesktopPeer* dialog : DesktopPeer::Shown()) dialog->KeepOnScreen();
  });
}

// Not every desktop does this, and a task bar or the edge of the screen would hide a part of the frame.
void FramePeer::KeepOnScreen() {
  if (windowState() != Qt::WindowNoState) return;
  // There is no window handle before the native window exists, and so no borders to allow for.
  const QMargins borders = windowHandle() ? windowHandle()->frameMargins() : QMargins();
  const LongRect room = FromQt(screen()->availableGeometry().marginsRemoved(borders));
  const LongRect bounds = FromQt(geometry());
  const LongPoint size = {std::min(bounds.Height(), room.Height()), std::min(bounds.Width(), room.Width())};
  // The places where the top left corner may lie. In a room 1920 wide, a frame 1200 wide may start
  // from 0 to 720, so one at 1500 moves to 720. A frame larger than the room is first cut to its
  // size, which leaves a single place.
  const LongRect places = LongRect::FromPoints(room.TopLeft(), room.BottomRight() - size);
  const LongRect fitting = LongRect::At(places.Pin(bounds.TopLeft()), size);
  if (fitting != bounds) setGeometry(ToQRect(fitting));
}

void FramePeer::NoteScreenChange() {
  for (WindowPeer* peer : WindowPeer::All()) peer->NoteBoundsChange();
}

// The keyboard's way from one of our windows to another may look like leaving and coming back.
void FramePeer::NoteProgramActivation() {
  constexpr std::chrono::milliseconds kTimeToAppear{300};
  if (IsWaylandDesktop() && IsProgramActive())
    QTimer::singleShot(kTimeToAppear, this, &DesktopPeer::BringBackHidden);
  PostToFrame([](Frame& frame) {
    // Read when the posted call runs, and compared with what the program was told last: a loss of
    // activation that is already over by then goes unreported.
    const bool active = IsProgramActive();
    if (std::exchange(frame.Peer().toldActive_, active) != active) frame.OnProgramActivate(active);
  });
}

}  // namespace platform::qt
