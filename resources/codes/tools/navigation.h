#pragma once

#include "codes/framework.h"

inline constexpr CommandNumber kCmdZoomIn = 1004;
inline constexpr CommandNumber kCmdZoomOut = 1005;
inline constexpr CommandNumber kCmdZoomFactor = 1041;
inline constexpr CommandNumber kCmdFitInWindow = 1190;
inline constexpr CommandNumber kCmdActualSize = 1191;

inline constexpr ViewNumber kViewZoomFactor = 2480;
