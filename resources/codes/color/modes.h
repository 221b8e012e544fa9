/*
 * Numbers the colour table command, the views for colour modes and their text.
 */
#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdColorTable = 1045;

inline constexpr ViewNumber kViewColorTable = 1720;
/* The view and the list below share 27700, since each kind of resource is numbered separately. */
inline constexpr ViewNumber kViewIndexedOptions = 27700;

inline constexpr ListNumber kListColorModes = 27700;
inline constexpr ListItem kTextPickTableColor = {kListColorModes, 1};
