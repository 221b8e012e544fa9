/*
 * Two resource failures, with the values that the classic Mac OS Resource Manager uses for them.
 */
#pragma once

#include "codes/types.h"

inline constexpr FailureCode kErrResourceDamaged = -185;
inline constexpr FailureCode kErrResourceNotFound = -192;
