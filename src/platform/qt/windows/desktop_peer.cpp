#include "platform/qt/windows/desktop_peer.h"

#include <algorithm>
#include <utility>

#include <QApplication>
#include <QKeyEvent>
#include <QWindow>

#include "platform/desktop.h"
#include "platform/frame.h"
#include "platform/qt/bridge.h"
#include "platform/qt/input/gate.h"
#include "platform/qt/input/loop.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/windows/dialog_scroller.h"
#include "platform/qt/windows/frame_peer.h"

namespace platform::qt {
namespace {

std::vector<DesktopPeer*> shownPeers;

Qt::WindowFlags FlagsFor(const WindowStyle& style) {
  if (!style.hasCaption) return Qt::Dialog | Qt::FramelessWindowHint;
  Qt::WindowFlags flags = Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint;
  return flags.setFlag(Qt::WindowCloseButtonHint, style.closable);
}

// It has no parent widget, which would delete it and hear the keys that it ignores.
class DialogWidget : public QWidget {
public:
  explicit DialogWidget(DesktopPeer& peer) : QWidget(nullptr, FlagsFor(peer.Style())), peer_(peer) {
    // Under Wayland Qt drops what is typed in a window that it blocks. We block it ourselves, and pass the
    // keys on.
    if (peer.Style().kind == WindowKind::kAlert && !IsWaylandDesktop())
      setWindowModality(Qt::ApplicationModal);
  }

protected:
  void resizeEvent(QResizeEvent* event) override {
    if (event->spontaneous()) HoldDrawing(*this);
    peer_.FollowOuterSize();
    peer_.NoteBoundsChange();
  }

  void moveEvent(QMoveEvent*) override { peer_.NoteBoundsChange(); }

  void changeEvent(QEvent* event) override {
    if (event->type() == QEvent::ActivationChange) peer_.NoteActivationChange();
  }

  void closeEvent(QCloseEvent* event) override {
    event->ignore();
    if (peer_.enabled && !DesktopPeer::IsBlocked(*this)) peer_.PostCloseRequest();
  }

  void keyPressEvent(QKeyEvent* event) override {
    if (event->key() == Qt::Key_Escape && !event->isAutoRepeat()) peer_.PostCloseRequest();
  }

private:
  DesktopPeer& peer_;
};

// Qt's caption under Wayland lets every window be maximised, also one of a fixed size. A desktop may then end
// the program because the window does not grow, so it must be free to before the desktop hears of the wish.
void LetGrowWhenMaximized(QWidget& dialog) {
  QObject::connect(dialog.windowHandle(), &QWindow::windowStateChanged, &dialog,
                   [&dialog](Qt::WindowState state) {
                     const bool fills = state == Qt::WindowMaximized || state == Qt::WindowFullScreen;
                     if (fills) dialog.setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
                   });
}

// Where it cannot fit, its caption stays on the screen.
LongPoint PinToScreen(LongPoint topLeft, LongPoint size, const LongRect& usable) {
  return {std::max(std::min(topLeft.v, usable.bottom - size.v), usable.top + look::kCaptionHeight),
          std::max(std::min(topLeft.h, usable.right - size.h), usable.left)};
}

QWidget* ShownFrame() {
  return Frame::Current() && Frame::Current()->IsShown() ? &Frame::Current()->Peer() : nullptr;
}

}  // namespace

DesktopPeer::DesktopPeer(Window& window, const WindowStyle& style) : WindowPeer(window, style) {
  CreateContentIn(std::make_unique<DialogWidget>(*this));
}

const std::vector<DesktopPeer*>& DesktopPeer::Shown() {
  return shownPeers;
}

QWidget* DesktopPeer::Front() {
  return shownPeers.empty() ? ShownFrame() : &shownPeers.back()->OuterWidget();
}

bool DesktopPeer::IsBlocked(const QWidget& topLevel) {
  if (topLevel.windowType() == Qt::Popup) return false;
  bool blocked = false;
  for (const DesktopPeer* peer : shownPeers) {
    if (peer->Style().kind == WindowKind::kAlert) blocked = true;
    if (&peer->OuterWidget() == &topLevel) blocked = false;
  }
  return blocked;
}

void DesktopPeer::BringBackHidden() {
  for (const DesktopPeer* peer : shownPeers) {
    QWidget& dialog = peer->OuterWidget();
    if (dialog.windowHandle()->isExposed()) continue;
    dialog.hide();  // a new window of the desktop lies above its owner
    dialog.show();
  }
}

void DesktopPeer::SetShown(bool shown) {
  if (shown) {
    Open();
  } else {
    Close();
  }
}

void DesktopPeer::Open() {
  // An open menu would go on taking all input.
  for (QWidget* popup = QApplication::activePopupWidget(); popup && popup->close();) {
    popup = QApplication::activePopupWidget();
  }
  QWidget* owner = OwnerWidget();
  // Where it stood last may have been on a screen that is gone.
  if (!placed_ || !ScreenOf(Bounds()).bounds.Overlaps(Bounds())) CenterOver(owner);
  QWidget& dialog = OuterWidget();
  if (!dialog.windowHandle()) {
    dialog.winId();  // makes the desktop's window, which must know its owner before it appears
    LetGrowWhenMaximized(dialog);
  }
  dialog.windowHandle()->setTransientParent(owner ? owner->windowHandle() : nullptr);
  shownPeers.push_back(this);
  hadKeyboard_ = false;
  dialog.show();
  Activate();
}

void DesktopPeer::Close() {
  // Not every desktop gives the keyboard back by itself; but it must not be taken from another program. A
  // dialog that was answered before it had the keyboard leaves it with nobody.
  const bool passKeyboardOn = IsActive() || !hadKeyboard_ || (shownPeers.back() == this && IsProgramActive());
  std::erase(shownPeers, this);
  OuterWidget().hide();
  if (QWidget* owner = OwnerWidget(); owner && passKeyboardOn) owner->activateWindow();
}

QWidget* DesktopPeer::OwnerWidget() const {
  if (Owner() && Owner()->IsShown() && Owner()->OuterWidget().isWindow()) return &Owner()->OuterWidget();
  return Front();
}

void DesktopPeer::CenterOver(const QWidget* owner) {
  const LongRect around = owner ? FromQt(owner->geometry()) : MainScreen().usable;
  const LongPoint size = FromQt(OuterWidget().size());
  const LongPoint spare = around.Size() - size;
  const LongPoint middle = around.TopLeft() + LongPoint{spare.v / 2, spare.h / 2};
  const LongPoint topLeft = PinToScreen(middle, size, ScreenOf(around).usable);
  OuterWidget().setGeometry(ToQRect(LongRect::At(topLeft, size)));
}

void DesktopPeer::KeepOnScreen() {
  const LongPoint room = LargestDialogSize(), size = Bounds().Size();
  SetSize(Style().resizable ? LongPoint{std::min(size.v, room.v), std::min(size.h, room.h)} : size);
  const LongRect bounds = FromQt(OuterWidget().geometry());
  const LongPoint topLeft = PinToScreen(bounds.TopLeft(), bounds.Size(), ScreenOf(bounds).usable);
  if (topLeft != bounds.TopLeft()) OuterWidget().setGeometry(ToQRect(LongRect::At(topLeft, bounds.Size())));
}

LongRect DesktopPeer::Bounds() const {
  const LongRect outer = FromQt(OuterWidget().geometry());
  return scroller_ ? LongRect::At(outer.TopLeft(), FromQt(ContentWidget().size())) : outer;
}

void DesktopPeer::SetBounds(const LongRect& bounds) {
  placed_ = true;
  const LongPoint size = ResizeContent(bounds.Size());
  ApplySizeLimits(size);
  OuterWidget().setGeometry(ToQRect(LongRect::At(bounds.TopLeft(), size)));
  FollowOuterSize();
}

void DesktopPeer::SetSize(LongPoint size) {
  size = ResizeContent(size);
  ApplySizeLimits(size);
  OuterWidget().resize(ToQSize(size));
  FollowOuterSize();
}

LongPoint DesktopPeer::ResizeContent(LongPoint size) {
  ContentWidget().resize(ToQSize(size));
  const LongPoint room = LargestDialogSize();
  if (size.v <= room.v && size.h <= room.h) return size;
  if (!scroller_) {
    scroller_ = new DialogScroller(OuterWidget(), ContentWidget());
    scroller_->show();
  }
  const auto withBar = [](bool hasBar, int32_t length) {
    return length + (hasBar ? look::kScrollBarWidth : 0);
  };
  return {std::min(withBar(size.h > room.h, size.v), room.v),
          std::min(withBar(size.v > room.v, size.h), room.h)};
}

void DesktopPeer::FollowOuterSize() {
  (scroller_ ? *scroller_ : ContentWidget()).resize(OuterWidget().size());
}

LongRect DesktopPeer::BorderWidths() const {
  const LongRect outer = FromQt(OuterWidget().frameGeometry());
  const LongRect inner = FromQt(OuterWidget().geometry());
  return {inner.top - outer.top, inner.left - outer.left, outer.bottom - inner.bottom,
          outer.right - inner.right};
}

void DesktopPeer::SetSizeLimits(LongPoint minimum, LongPoint maximum) {
  WindowPeer::SetSizeLimits(minimum, maximum);
  ApplySizeLimits(FromQt(OuterWidget().size()));
}

// Qt holds the program to the limits too, so they are widened to take in the size it asks for.
void DesktopPeer::ApplySizeLimits(LongPoint size) {
  const QSize wanted = ToQSize(size);
  if (!Style().resizable) return OuterWidget().setFixedSize(wanted);
  OuterWidget().setMinimumSize(ToQSize(minimumSize_).boundedTo(wanted));
  OuterWidget().setMaximumSize(ToQSize(maximumSize_).expandedTo(wanted));
}

void DesktopPeer::ScrollByWheel(LongPoint turn) {
  if (scroller_) scroller_->Turn(turn);
}

void DesktopPeer::Raise() {
  if (IsShown()) OuterWidget().raise();
}

void DesktopPeer::Activate() {
  Raise();
  if (IsShown()) OuterWidget().activateWindow();
}

bool DesktopPeer::IsActive() const {
  return QApplication::activeWindow() == &OuterWidget();
}

void DesktopPeer::NoteActivationChange() {
  if (IsActive()) hadKeyboard_ = true;
  PostNotice(&ContentWidget(), [this] {
    const bool active = IsActive();
    if (std::exchange(toldActive_, active) != active) GetWindow().OnActivate(active);
  });
}

bool IsWaylandDesktop() {
  return QGuiApplication::platformName().startsWith("wayland");
}

QWidget* TopLevelAt(QPoint screenPoint) {
  // There Qt makes up the places of windows, and a point only has a meaning in the window it came from.
  if (IsWaylandDesktop()) {
    QWidget* hovered = Gate::Current()->TopLevelWithPointer();
    return hovered && hovered->isVisible() && hovered->geometry().contains(screenPoint) ? hovered : nullptr;
  }
  for (auto peer = shownPeers.rbegin(); peer != shownPeers.rend(); ++peer) {
    if ((*peer)->OuterWidget().frameGeometry().contains(screenPoint)) return &(*peer)->OuterWidget();
  }
  QWidget* frame = ShownFrame();
  return frame && frame->geometry().contains(screenPoint) ? frame : nullptr;
}

}  // namespace platform::qt
