#pragma once

#include <memory>

#include "platform/qt/windows/window_peer.h"

namespace platform::qt {

class FramePeer;
class InnerBorder;
class WorkArea;

// A document or palette in the work area. All its rectangles are in the work area's coordinates.
class InnerPeer final : public WindowPeer {
public:
  static constexpr LongPoint kMinimizedSize{look::kCaptionHeight + 1, 220};

  InnerPeer(Window& window, const WindowStyle& style, std::shared_ptr<FramePeer> frame);
  ~InnerPeer() override;

  void SetShown(bool shown) override;
  LongRect Bounds() const override;
  LongRect ChosenBounds() const override;
  void SetBounds(const LongRect& bounds) override;
  LongRect BorderWidths() const override;
  void SetTitle(const QString& title) override;
  void SetCaptionTip(const QString& text) override;
  void SetResizable(bool resizable) override;
  WindowState State() const override;
  void SetState(WindowState state) override;
  void Raise() override;
  void Activate() override;
  bool IsActive() const override;

  bool IsDocument() const { return Style().kind == WindowKind::kDocument; }
  WorkArea& Area() const;
  QWidget& ShadowWidget() const { return *shadow_; }

  // What can be seen of it: caption, borders and content.
  LongRect Outline() const;
  // Moves it as the user does: enough of the caption stays in reach, and the program is told.
  void MoveOutlineTo(LongPoint topLeft);
  // Gives it this outline in the normal state, and tells the program.
  void SetOutline(const LongRect& outline);
  // The nearest size of an outline that the limits allow.
  LongPoint AllowedOutlineSize(LongPoint size) const;
  void FollowWorkArea();

private:
  LongRect BorderWidthsIn(WindowState state) const;
  LongPoint InReach(LongPoint outlineTopLeft) const;
  void LayOut();

  std::shared_ptr<FramePeer> frame_;
  InnerBorder* border_ = nullptr;
  std::unique_ptr<QWidget> shadow_;
  WindowState state_ = WindowState::kNormal;  // as it was chosen; on the full screen State() may differ
  LongRect normalBounds_;
  LongPoint chosenPlace_;  // of the content; a work area that shrinks pushes it aside only for a while
  LongPoint minimizedPlace_;
};

}  // namespace platform::qt
