#pragma once

#include "codes/types.h"

// The desktop's own cursors: these two have no resource.
inline constexpr CursorNumber kCursorArrow = 0;
inline constexpr CursorNumber kCursorWait = 357;
