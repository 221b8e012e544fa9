#pragma once

#include <QPainterPath>

#include "platform/outline.h"

namespace platform {

// Multiplies every coordinate by scale; an empty path gives an empty outline.
Outline ToOutline(const QPainterPath& path, double scale = 1);

}  // namespace platform
