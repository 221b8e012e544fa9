#pragma once

#include <memory>
#include <string>
#include <vector>

#include <QWidget>

#include "platform/image.h"
#include "platform/look.h"
#include "platform/window.h"

namespace platform::qt {

// The widgets behind a Window. This base has what all kinds share: the content, its image and its update
// region. Subclasses say where the content lies and what is around it.
class WindowPeer {
public:
  virtual ~WindowPeer();
  WindowPeer(const WindowPeer&) = delete;
  WindowPeer& operator=(const WindowPeer&) = delete;

  // In the order of their making.
  static const std::vector<WindowPeer*>& All();
  // Answers whether any window had something to paint.
  static bool PaintAll();

  Window& GetWindow() const { return window_; }
  const WindowStyle& Style() const { return style_; }
  WindowPeer* Owner() const { return owner_ ? &owner_->Peer() : nullptr; }
  QWidget& ContentWidget() const { return *content_; }
  // The content with its caption and borders.
  QWidget& OuterWidget() const { return *outer_; }
  bool IsShown() const { return !outer_->isHidden(); }

  virtual void SetShown(bool shown) = 0;
  virtual LongRect Bounds() const = 0;
  virtual LongRect ChosenBounds() const { return Bounds(); }
  virtual void SetBounds(const LongRect& bounds) = 0;
  virtual void SetSize(LongPoint size);
  virtual LongRect BorderWidths() const { return {}; }
  virtual void SetSizeLimits(LongPoint minimum, LongPoint maximum);
  virtual void SetTitle(const QString& title) { outer_->setWindowTitle(title); }
  virtual void SetCaptionTip(const QString&) {}
  void SetContentTip(const QString& text);
  virtual void SetResizable(bool resizable) { style_.resizable = resizable; }
  virtual WindowState State() const { return WindowState::kNormal; }
  virtual void SetState(WindowState) {}
  // For what the content has no use for.
  virtual void ScrollByWheel(LongPoint /*turn*/) {}
  virtual void Raise() {}
  virtual void Activate() { Raise(); }
  virtual bool IsActive() const { return false; }

  // The program chose the present bounds, so it need not be told. It did not choose their screen's ratio.
  void AcceptBounds();
  // Somebody else may have changed them, or the screen's ratio: the loop will look and tell the program.
  void NoteBoundsChange();
  void PostCloseRequest();

  // Gives the image the content's size and ratio; when that changes it, everything is invalid.
  void FitImage();
  void Invalidate(const Region& area);
  void Paint();

  Image image;
  Region invalid;
  look::Color background = look::kFace;
  bool enabled = true;

protected:
  WindowPeer(Window& window, const WindowStyle& style);
  // A subclass calls this first. The content becomes a child of `outer`.
  void CreateContentIn(std::unique_ptr<QWidget> outer);
  // For a subclass whose widgets must go before its own members do.
  void DestroyWidgets() { outer_.reset(); }

  LongPoint minimumSize_{1, 1};
  LongPoint maximumSize_{QWIDGETSIZE_MAX, QWIDGETSIZE_MAX};

private:
  void TellBoundsChange();

  Window& window_;
  WindowStyle style_;
  TWeakRef<Window> owner_;
  std::unique_ptr<QWidget> outer_;
  QWidget* content_ = nullptr;
  LongRect toldBounds_;
  double toldRatio_ = 1;
  bool boundsNoticePosted_ = false;
};

// What a widget is to the program; the widget may be null.
InputTarget TargetOf(const QWidget* widget);

}  // namespace platform::qt
