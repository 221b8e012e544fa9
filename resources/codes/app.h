/*
 * Numbers the recent files commands, hints, window titles and one operation name at application
 * level.
 */
#pragma once

#include "codes/menus.h"
#include "codes/shell.h"

// The run takes 9856 through 9859, so no other command can use 9857, 9858 or 9859.
inline constexpr CommandNumber kCmdFirstRecentFile = 9856;  // the other three follow

inline constexpr StringNumber kStringWorkAreaHint = 150;
inline constexpr StringNumber kStringRecentFileHelp = 151;
inline constexpr StringNumber kStringWindowItemHelp = 152;
inline constexpr StringNumber kStringFrameTitleWithPhoto = 154;
inline constexpr StringNumber kStringMakingHint = 156;
inline constexpr ListItem kTextOpenOperation = {kListFileOperations, 6};
