/*
 * Keeps a column or strip at an edge of the frame. The peer remembers just the size it wants; a
 * change of size or visibility makes the frame lay out again, which calls LayOutIn here to place
 * the widgets.
 */
#include "platform/qt/windows/docked_peer.h"

#include <utility>

#include "platform/qt/qt_geometry.h"
#include "platform/qt/windows/frame_peer.h"

namespace platform::qt {

DockedPeer::DockedPeer(Window& window, const WindowStyle& style, std::shared_ptr<FramePeer> frame)
    : WindowPeer(window, style), frame_(std::move(frame)) {
  background = look::kPanel;
  CreateContentIn(std::make_unique<QWidget>(frame_.get()));
  frame_->Dock(*this);
}

DockedPeer::~DockedPeer() {
  // Out of the frame's list first, so that no layout reaches a peer whose widgets are gone.
  frame_->Undock(*this);
  DestroyWidgets();
}

void DockedPeer::SetShown(bool shown) {
  OuterWidget().setVisible(shown);
  frame_->LayOut();
}

LongRect DockedPeer::Bounds() const {
  return FromQt(OuterWidget().geometry().translated(-frame_->Area().pos()));
}

void DockedPeer::SetBounds(const LongRect& bounds) {
  wantedSize_ = bounds.Size();
  frame_->LayOut();
}

LongRect DockedPeer::LayOutIn(const LongRect& room) {
  LongRect place = room;
  LongRect rest = room;
  if (Style().kind == WindowKind::kColumn) {
    place.right = room.left + wantedSize_.h;
    // A column 200 wide in a room from 0 to 1200 leaves 201 to 1200; one too wide still leaves a
    // width of 1.
    rest.left = std::min(place.right + FramePeer::kSeparator, room.right - 1);
  } else {
    place.bottom = room.top + wantedSize_.v;
    rest.top = std::min(place.bottom + FramePeer::kSeparator, room.bottom - 1);
  }
  OuterWidget().setGeometry(ToQRect(place));
  ContentWidget().resize(OuterWidget().size());
  NoteBoundsChange();
  return IsShown() ? rest : room;
}

}  // namespace platform::qt
