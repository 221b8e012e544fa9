#pragma once

#include <QColor>

#include "platform/look.h"

namespace platform {

// Gives the application the style, palette and font of look.h, and a ring that follows the focus. Call it
// once, before the first widget is made.
void InstallHouseStyle();

inline QColor ToQColor(look::Color color) {
  return QColor::fromRgb(color);
}

}  // namespace platform
