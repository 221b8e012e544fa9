/*
 * Numbers the failures for commands that the image's mode or channel count rules out.
 */
#pragma once

#include "codes/types.h"

inline constexpr FailureCode kErrNotInBitmap = -25110;
inline constexpr FailureCode kErrNotInIndexed = -25120;
inline constexpr FailureCode kErrNoMoreChannels = -25520;
inline constexpr FailureCode kErrNotInDeepGrey = -25710;
inline constexpr FailureCode kErrNotInDeepColor = -25720;
