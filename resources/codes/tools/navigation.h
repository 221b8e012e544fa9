#pragma once

#include "codes/framework.h"

inline constexpr CommandNumber kCmdZoomIn = 1004;
inline constexpr CommandNumber kCmdZoomOut = 1005;
inline constexpr CommandNumber kCmdZoomFactor = 1041;
inline constexpr CommandNumber kCmdFitInWindow = 1190;
inline constexpr CommandNumber kCmdActualSize = 1191;

inline constexpr ViewNumber kViewZoomFactor = 2480;
inline constexpr ViewNumber kViewHandOptions = 2690;
inline constexpr ViewNumber kViewZoomOptions = 2700;

inline constexpr CursorNumber kCursorZoomIn = 1006;
inline constexpr CursorNumber kCursorZoomOut = 1007;
inline constexpr CursorNumber kCursorZoomLimit = 1008;
inline constexpr IconNumber kIconHandTool = 28210;
inline constexpr IconNumber kIconZoomTool = 28211;

inline constexpr ListNumber kListNavigation = 28210;
inline constexpr ListItem kTextHandTool = {kListNavigation, 1};
inline constexpr ListItem kTextHandHint = {kListNavigation, 2};
inline constexpr ListItem kTextZoomTool = {kListNavigation, 3};
inline constexpr ListItem kTextZoomHint = {kListNavigation, 4};
inline constexpr ListItem kTextZoomOutHint = {kListNavigation, 5};
