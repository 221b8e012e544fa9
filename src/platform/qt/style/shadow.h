#pragma once

#include <QWidget>

namespace platform::qt {

// The soft shadow of an inner window: a sibling that lies right under it and that the mouse does not see.
class Shadow : public QWidget {
public:
  explicit Shadow(QWidget* parent);

  // Its geometry for a window with this outline.
  static QRect Around(const QRect& outline);

protected:
  void paintEvent(QPaintEvent* event) override;
};

}  // namespace platform::qt
