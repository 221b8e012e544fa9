/*
 * Two view numbers: the failure for an unknown view class and the command for tracking the mouse.
 */
#pragma once

#include "codes/types.h"

inline constexpr FailureCode kErrUnknownViewClass = -20008;

inline constexpr CommandNumber kCmdTrackMouse = 400;
