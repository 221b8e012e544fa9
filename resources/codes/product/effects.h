/*
 * Numbers the cut-out command, tied to kButtonCutOut by 10024, and three effect views.
 */
#pragma once

#include "codes/tools/move.h"

inline constexpr CommandNumber kCmdCutOut = 10024;

inline constexpr ViewNumber kViewDropShadow = 10200;
inline constexpr ViewNumber kViewColorBlend = 10201;
inline constexpr ViewNumber kViewSoftEdge = 10202;
