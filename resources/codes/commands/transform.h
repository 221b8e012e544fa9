#pragma once

#include "codes/framework.h"

inline constexpr CommandNumber kCmdMove = 5002;
inline constexpr CommandNumber kCmdMoveCopy = 5003;
inline constexpr CommandNumber kCmdMoveOutline = 5005;
inline constexpr CommandNumber kCmdCopySelection = 5055;
inline constexpr CommandNumber kCmdReshape = 27400;  // every transform by hand, once it is a command

// The first of four, in the order of ScaleCursorIndex.
inline constexpr CursorNumber kCursorScale = 1401;
inline constexpr CursorNumber kCursorScaleAcross = 1402;
inline constexpr CursorNumber kCursorScaleFalling = 1403;
inline constexpr CursorNumber kCursorScaleRising = 1404;
// The same.
inline constexpr CursorNumber kCursorSkew = 1405;
inline constexpr CursorNumber kCursorSkewAcross = 1406;
inline constexpr CursorNumber kCursorSkewFalling = 1407;
inline constexpr CursorNumber kCursorSkewRising = 1408;
inline constexpr CursorNumber kCursorDistort = 1409;
// The first of eight, in the order of OctantIndex.
inline constexpr CursorNumber kCursorTurn = 1410;
inline constexpr CursorNumber kCursorTurnBottomRight = 1411;
inline constexpr CursorNumber kCursorTurnBottom = 1412;
inline constexpr CursorNumber kCursorTurnBottomLeft = 1413;
inline constexpr CursorNumber kCursorTurnLeft = 1414;
inline constexpr CursorNumber kCursorTurnTopLeft = 1415;
inline constexpr CursorNumber kCursorTurnTop = 1416;
inline constexpr CursorNumber kCursorTurnTopRight = 1417;

inline constexpr FailureCode kErrNothingToTransform = -25570;
