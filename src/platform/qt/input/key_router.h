#pragma once

#include "platform/input.h"
#include "platform/qt/input/gate.h"

namespace platform::qt {

// Offers a key to the filters, the shortcuts, the window, its controls and the frame, in this order.
void RouteKey(const HeldInput& input, KeyEvent event);

}  // namespace platform::qt
