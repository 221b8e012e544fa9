#pragma once

#include "codes/types.h"

// These unwind like any failure but are never reported: the user has cancelled, or has read an alert already.
inline constexpr FailureCode kErrSilent = 0;
inline constexpr FailureCode kErrUserCancelled = -128;
inline constexpr FailureCode kErrReported = -29200;

inline constexpr FailureCode kErrGeneral = -1;
inline constexpr FailureCode kErrEndOfFile = -39;
inline constexpr FailureCode kErrBadParameter = -50;
inline constexpr FailureCode kErrOutOfMemory = -108;
inline constexpr FailureCode kErrProgramError = -32767;
