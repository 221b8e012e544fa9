/*
 * One failure code, for a color space that cannot be used.
 */
#pragma once

#include "codes/foundation.h"

inline constexpr FailureCode kErrBadColorSpace = -25070;
