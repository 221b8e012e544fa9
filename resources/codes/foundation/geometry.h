/*
 * One failure code for geometry, given for a source rectangle that is empty.
 */
#pragma once

#include "codes/types.h"

inline constexpr FailureCode kErrEmptySourceRect = -25670;
