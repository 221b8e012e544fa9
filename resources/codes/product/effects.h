#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdCutOut = 10024;
inline constexpr CommandNumber kCmdSoftEdge = 10025;
inline constexpr CommandNumber kCmdColorBlend = 10029;

inline constexpr ViewNumber kViewDropShadow = 10200;
inline constexpr ViewNumber kViewColorBlend = 10201;
inline constexpr ViewNumber kViewSoftEdge = 10202;
