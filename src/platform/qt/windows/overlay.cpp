#include "platform/qt/windows/overlay.h"

#include <QPainter>

namespace platform::qt {
namespace {

// True inversion could not be seen on the work area's middle grey.
constexpr QColor kFlip(0x80, 0x80, 0x80);

}  // namespace

Overlay::Overlay(QWidget* frame) : QWidget(frame) {
  setAttribute(Qt::WA_TransparentForMouseEvents);
  hide();
}

void Overlay::SetArea(const QRegion& area) {
  update(area_ + area);
  area_ = area;
  if (isHidden()) raise();
  setVisible(!area.isEmpty());
}

void Overlay::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.setCompositionMode(QPainter::RasterOp_SourceXorDestination);
  for (const QRect& rect : area_) painter.fillRect(rect, kFlip);
}

}  // namespace platform::qt
