/*
 * Numbers the commands that flip or turn the canvas, and the rotate view.
 */
#pragma once

#include "codes/framework.h"

inline constexpr CommandNumber kCmdFlipHorizontal = 2001;
inline constexpr CommandNumber kCmdFlipVertical = 2002;
inline constexpr CommandNumber kCmdRotate = 2100;  // every turn, once it is a command
// The particular turns take 2101 through 2104, directly after the shared 2100; the two flips lie
// outside that range.
inline constexpr CommandNumber kCmdRotate180 = 2101;
inline constexpr CommandNumber kCmdRotateRight = 2102;
inline constexpr CommandNumber kCmdRotateLeft = 2103;
inline constexpr CommandNumber kCmdRotateByAngle = 2104;

inline constexpr ViewNumber kViewRotate = 2350;
