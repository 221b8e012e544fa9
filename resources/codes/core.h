#pragma once

#include "codes/types.h"

// These two unwind like any failure but are never reported.
inline constexpr FailureCode kErrSilent = 0;
inline constexpr FailureCode kErrUserCancelled = -128;

inline constexpr FailureCode kErrGeneral = -1;
inline constexpr FailureCode kErrEndOfFile = -39;
inline constexpr FailureCode kErrBadParameter = -50;
inline constexpr FailureCode kErrOutOfMemory = -108;
inline constexpr FailureCode kErrProgramError = -32767;
