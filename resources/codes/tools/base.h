#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdTrackTool = 121;
inline constexpr CommandNumber kCmdResetTool = 1146;
inline constexpr CommandNumber kCmdResetAllTools = 1147;
inline constexpr CommandNumber kCmdShowAllTools = 28200;
inline constexpr CommandNumber kCmdShowToolOptions = 28201;

inline constexpr ViewNumber kViewToolsPalette = 1320;
inline constexpr ViewNumber kViewOptionsPanel = 2580;
inline constexpr ViewNumber kViewBlankOptions = 2581;
inline constexpr MenuNumber kMenuToolOptions = 28200;
inline constexpr AlertNumber kAlertResetTools = 2580;

inline constexpr CursorNumber kCursorPrecise = 1023;
inline constexpr IconNumber kIconPointerTool = 28200;

inline constexpr ListNumber kListToolBase = 28200;
inline constexpr ListItem kTextAllTools = {kListToolBase, 1};
inline constexpr ListItem kTextPointerTool = {kListToolBase, 2};
inline constexpr ListItem kTextPointerHint = {kListToolBase, 3};
inline constexpr ListItem kTextOptionsOfTool = {kListToolBase, 4};
inline constexpr ListItem kTextNothingToSet = {kListToolBase, 5};
inline constexpr ListItem kTextWhereSettingsAre = {kListToolBase, 6};
