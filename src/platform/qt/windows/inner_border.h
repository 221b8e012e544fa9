#pragma once

#include <optional>
#include <vector>

#include <QPixmap>
#include <QWidget>

#include "core/geometry.h"

namespace platform::qt {

class InnerPeer;

// Draws the caption and borders of an inner window, and lets the user move, resize and close it.
class InnerBorder : public QWidget {
public:
  enum class Button { kMinimize, kMaximize, kClose };

  explicit InnerBorder(InnerPeer& peer);

  // The widget reaches so far beyond the window's outline, unseen, to make thin borders easy to grab.
  int GripWidth() const;
  // Empty for a button that this window has not got.
  QRect ButtonRect(Button button) const;
  void UpdateCaption();
  void SetTip(const QString& text) { tip_ = text; }
  // Of the middle of the content as it is now, to be shown while the window is minimised.
  void TakeMiniature();

protected:
  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void leaveEvent(QEvent* event) override;

private:
  struct Drag {
    LongPoint grab;  // on the screen
    LongRect outline;
    Qt::Edges edges;  // none: the whole window moves
  };

  QRect OutlineRect() const;
  QRect CaptionRect() const;
  // From right to left.
  std::vector<Button> Buttons() const;
  std::optional<Button> ButtonAt(QPoint point) const;
  Qt::Edges EdgesAt(QPoint point) const;

  void PaintBody(QPainter& painter, const QColor& captionColor) const;
  void PaintTitle(QPainter& painter, const QColor& color) const;
  void PaintButton(QPainter& painter, Button button) const;
  bool Restores(Button button) const;

  void SetHovered(std::optional<Button> button);
  void Click(Button button);
  void FollowDrag(LongPoint screenPoint);

  InnerPeer& peer_;
  QString tip_;
  QPixmap miniature_;
  std::optional<Button> hovered_;
  std::optional<Button> pressed_;
  std::optional<Drag> drag_;
};

}  // namespace platform::qt
