/*
 * Passes calls on the program's Frame to its FramePeer, converting between the program's types and
 * Qt's on the way. One Frame may exist at a time, and a second is a program error; Current()
 * answers null before and after its life. The peer holds the frame's state and is shared with
 * docked windows.
 */
#include "platform/frame.h"

#include <QApplication>
#include <QIcon>

#include "core/failure.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/qt_image.h"
#include "platform/qt/qt_text.h"
#include "platform/qt/windows/desktop_peer.h"
#include "platform/qt/windows/frame_peer.h"
#include "platform/qt/windows/start_notice.h"

namespace platform {
namespace {

Frame* currentFrame = nullptr;

}  // namespace

Frame::Frame() {
  if (currentFrame) FailProgramError();
  peer_ = std::make_shared<qt::FramePeer>();
  currentFrame = this;
}

Frame::~Frame() {
  ClearWeakRefs();
  currentFrame = nullptr;
  // A docked window may still hold the peer, so letting go of it here need not remove the widget
  // from the screen.
  peer_->hide();
}

Frame* Frame::Current() {
  return currentFrame;
}

void Frame::SetTitle(const std::string& title) {
  peer_->setWindowTitle(ToQString(title));
}

void Frame::SetIcon(const Image& icon) {
  // The copy owns its pixels, so the icon does not depend on how long the Image lives.
  QImage pixels = ViewAsQImage(icon).copy();
  pixels.setDevicePixelRatio(1);
  QApplication::setWindowIcon(QPixmap::fromImage(pixels));
}

void Frame::Show() {
  peer_->show();
}

bool Frame::IsShown() const {
  return peer_->isVisible();
}

bool Frame::IsMinimized() const {
  return peer_->isMinimized();
}

void Frame::BringForward(const std::string& startNotice) {
  // Takes away this one flag, so that a maximised or full-screen frame comes back as it was.
  peer_->setWindowState(peer_->windowState() & ~Qt::WindowMinimized);
  peer_->raise();
  QWidget* front = qt::DesktopPeer::Front();
  qt::ActivateForStart(front ? *front : *peer_, startNotice);
}

FramePlacement Frame::Placement() const {
  return peer_->Placement();
}

void Frame::SetPlacement(const FramePlacement& placement) {
  peer_->SetPlacement(placement);
}

void Frame::SetFrameLayout(FrameLayout layout) {
  peer_->SetFrameLayout(layout);
}

FrameLayout Frame::Layout() const {
  return peer_->Layout();
}

LongRect Frame::Bounds() const {
  // Without the caption and borders that the desktop draws.
  return FromQt(peer_->geometry());
}

LongRect Frame::WorkArea() const {
  // The area's geometry is relative to the frame: an area at 201, 30 in a frame whose inside
  // starts at 100, 50 on the screen is at 301, 80.
  return FromQt(peer_->Area().geometry()) + FromQt(peer_->mapToGlobal(QPoint()));
}

void Frame::SetWorkAreaHint(const std::string& text) {
  peer_->Area().SetHint(ToQString(text));
}

void Frame::CascadeDocuments(const LongRect& area) {
  peer_->Area().Cascade(area);
}

void Frame::TileDocuments(const LongRect& area) {
  peer_->Area().Tile(area);
}

void Frame::ArrangeMinimizedDocuments() {
  peer_->Area().ArrangeMinimized();
}

void Frame::SetMenuBar(const std::vector<Menu*>& menus) {
  peer_->Menus().SetMenus(menus);
}

void Frame::AddShortcut(Shortcut shortcut, CommandNumber command) {
  peer_->Menus().AddShortcut(shortcut, command);
}

void Frame::ShowStatusLine(bool shown) {
  peer_->Status().setVisible(shown);
  peer_->LayOut();
}

bool Frame::IsStatusLineShown() const {
  // Asks relative to the frame, so the answer does not depend on whether the frame itself is shown
  // yet.
  return peer_->Status().isVisibleTo(peer_.get());
}

void Frame::SetStatusText(const std::string& text) {
  peer_->Status().SetText(ToQString(text));
}

void Frame::SetStatusInfo(const std::string& text) {
  peer_->Status().SetInfo(ToQString(text));
}

void Frame::ShowProgress(const std::string& title, std::optional<int> percent) {
  peer_->Status().SetProgress({{ToQString(title), percent}});
}

void Frame::HideProgress() {
  peer_->Status().SetProgress(std::nullopt);
}

}  // namespace platform
