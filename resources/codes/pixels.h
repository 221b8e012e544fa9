/*
 * Names scratch storage and image failures, with one alert number.
 */
#pragma once

#include "codes/foundation.h"

inline constexpr FailureCode kErrScratchFull = -25010;
inline constexpr FailureCode kErrScratchWrite = -25011;
inline constexpr FailureCode kErrScratchRead = -25012;
inline constexpr FailureCode kErrSecondScratchFull = -25020;

inline constexpr AlertNumber kAlertScratchFull = 10032;
inline constexpr FailureCode kErrImageTooLarge = -25580;
inline constexpr FailureCode kErrBadPackedRow = -25700;
/* Positive, unlike the failures above, so a test for negative codes alone misses it. */
inline constexpr FailureCode kErrFlatQuadrilateral = 1;
