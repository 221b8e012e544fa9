#pragma once

#include <memory>
#include <vector>

#include <QWidget>

#include "platform/frame.h"
#include "platform/qt/windows/menu_widgets.h"
#include "platform/qt/windows/overlay.h"
#include "platform/qt/windows/status_line.h"
#include "platform/qt/windows/work_area.h"

namespace platform::qt {

class DockedPeer;

// The widget behind the Frame. It lays out its parts by hand, so that their places are known at once, also
// before it is shown.
class FramePeer : public QWidget, public std::enable_shared_from_this<FramePeer> {
public:
  // Between its parts; the frame's own background shows there.
  static constexpr int kSeparator = 1;

  FramePeer();

  MenuBar& Menus() { return menuBar_; }
  WorkArea& Area() { return workArea_; }
  StatusLine& Status() { return statusLine_; }
  Overlay& GetOverlay() { return overlay_; }
  InputTarget::Part PartOf(const QWidget& widget) const;

  void Dock(DockedPeer& peer);
  void Undock(DockedPeer& peer);
  const std::vector<DockedPeer*>& Docked() const { return docked_; }
  FramePlacement Placement() const;
  void SetPlacement(const FramePlacement& placement);
  void SetFrameLayout(FrameLayout layout);
  FrameLayout Layout() const { return layout_; }
  void LayOut();

  // Calls the program.
  void RefreshMenus();

protected:
  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void changeEvent(QEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void closeEvent(QCloseEvent* event) override;
  bool focusNextPrevChild(bool next) override;

private:
  void WatchScreen(const QScreen* screen);
  void KeepOnScreen();
  void NoteScreenChange();
  void NoteProgramActivation();

  MenuBar menuBar_{this};
  WorkArea workArea_{this};
  StatusLine statusLine_{this};
  Overlay overlay_{this};
  std::vector<DockedPeer*> docked_;  // columns first
  FrameLayout layout_ = FrameLayout::kWindow;
  FramePlacement beforeFullScreen_;  // Qt forgets the bounds of a window that was maximised
  bool painted_ = false;
  bool restoring_ = false;
  bool toldActive_ = false;
};

}  // namespace platform::qt
