#pragma once

#include <vector>

#include "platform/qt/windows/window_peer.h"

namespace platform::qt {

class DialogScroller;

// A dialog or alert: a window of the desktop, which gives it its caption and borders.
class DesktopPeer final : public WindowPeer {
public:
  DesktopPeer(Window& window, const WindowStyle& style);

  // In the order of their showing.
  static const std::vector<DesktopPeer*>& Shown();
  // The newest of them, else the frame; null before there is one.
  static QWidget* Front();
  // Whether an alert was shown after this desktop window.
  static bool IsBlocked(const QWidget& topLevel);

  // GNOME puts a dialog below its owner when both were minimised, where nothing brings it up again.
  static void BringBackHidden();

  void SetShown(bool shown) override;
  LongRect Bounds() const override;
  void SetBounds(const LongRect& bounds) override;
  void SetSize(LongPoint size) override;
  LongRect BorderWidths() const override;
  void SetSizeLimits(LongPoint minimum, LongPoint maximum) override;
  void ScrollByWheel(LongPoint turn) override;
  void Raise() override;
  void Activate() override;
  bool IsActive() const override;

  // After the screen has got smaller.
  void KeepOnScreen();
  void NoteActivationChange();
  void FollowOuterSize();

private:
  void Open();
  void Close();
  // The desktop window that it belongs to; null before there is a frame.
  QWidget* OwnerWidget() const;
  void CenterOver(const QWidget* owner);
  void ApplySizeLimits(LongPoint size);
  // Answers the size of the desktop's window, which is smaller if the screen is.
  LongPoint ResizeContent(LongPoint size);

  DialogScroller* scroller_ = nullptr;  // once the content has been larger than the screen
  bool placed_ = false;
  bool toldActive_ = false;
  bool hadKeyboard_ = false;  // since it was shown
};

bool IsWaylandDesktop();
// The dialog or the frame at a point of the screen, or null.
QWidget* TopLevelAt(QPoint screenPoint);

}  // namespace platform::qt
