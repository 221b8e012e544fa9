#pragma once

#include <QFont>

#include "platform/font.h"

namespace platform {

// The font that Font measures and draws with: a widget that is given it agrees with computed layouts.
// Only Font can draw it narrow.
QFont ToQFont(const FontSpec& spec = {});

}  // namespace platform
