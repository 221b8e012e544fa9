#pragma once

#include "codes/foundation.h"

inline constexpr FailureCode kErrScratchFull = -25010;
inline constexpr FailureCode kErrScratchWrite = -25011;
inline constexpr FailureCode kErrScratchRead = -25012;
inline constexpr FailureCode kErrSecondScratchFull = -25020;
