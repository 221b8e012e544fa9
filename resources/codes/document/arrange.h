/*
 * Numbers the four stacking order commands and their icons.
 */
#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdSendToBack = 10190;
inline constexpr CommandNumber kCmdBringToFront = 10191;
inline constexpr CommandNumber kCmdSendBackward = 10192;
inline constexpr CommandNumber kCmdBringForward = 10193;

/* The icons run in a different order from the commands: Bring to Front is second there, 10191, but
   fourth here, 26663. */
inline constexpr IconNumber kIconSendToBack = 26660;
inline constexpr IconNumber kIconSendBackward = 26661;
inline constexpr IconNumber kIconBringForward = 26662;
inline constexpr IconNumber kIconBringToFront = 26663;
