/*
 * Converts points, sizes, rectangles and regions between the program's types and Qt's. LongPoint
 * takes the vertical part first and Qt the horizontal one, so each conversion swaps them.
 */
#pragma once

#include <QPoint>
#include <QRect>
#include <QRegion>
#include <QSize>

#include "core/geometry.h"
#include "core/region.h"

namespace platform {

inline QPoint ToQPoint(LongPoint point) {
  return {point.h, point.v};
}

inline QSize ToQSize(LongPoint size) {
  return {size.h, size.v};
}

inline QRect ToQRect(const LongRect& rect) {
  return {rect.left, rect.top, rect.Width(), rect.Height()};
}

inline QRegion ToQRegion(const Region& region) {
  QRegion result;
  for (const LongRect& rect : region.Rects()) result += ToQRect(rect);
  return result;
}

inline LongPoint FromQt(QPoint point) {
  return {point.y(), point.x()};
}

inline LongPoint FromQt(QSize size) {
  return {size.height(), size.width()};
}

// Uses the size, since QRect's own right and bottom lie one pixel short of the edge.
inline LongRect FromQt(const QRect& rect) {
  return LongRect::At(FromQt(rect.topLeft()), FromQt(rect.size()));
}

}  // namespace platform
