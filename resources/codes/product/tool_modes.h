#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdMoveSelected = 10176;
inline constexpr CommandNumber kCmdSelectAnew = 10177;
inline constexpr CommandNumber kCmdAddToSelection = 10178;
inline constexpr CommandNumber kCmdTakeFromSelection = 10179;
inline constexpr CommandNumber kCmdShowSelectionPanel = 10759;

inline constexpr ViewNumber kViewSelectionPanel = 10209;
inline constexpr ViewNumber kViewBucketPanel = 20130;

inline constexpr MenuNumber kMenuSelectionModes = 30700;


inline constexpr CursorNumber kCursorAddToSelection = 10008;
inline constexpr CursorNumber kCursorTakeFromSelection = 10009;
