#pragma once

#include <QRegion>
#include <QWidget>

namespace platform::qt {

// Lies above everything in the frame and inverts an area of what is under it.
class Overlay : public QWidget {
public:
  explicit Overlay(QWidget* frame);

  // In the frame's coordinates; empty hides it.
  void SetArea(const QRegion& area);

protected:
  void paintEvent(QPaintEvent* event) override;

private:
  QRegion area_;
};

}  // namespace platform::qt
