/*
 * Numbers the crop command, between kCmdStroke, 1043, and kCmdColorTable, 1045.
 */
#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdCrop = 1044;
