/*
 * The code for an interrupted operation. It is positive while the other failure codes are
 * negative, so a test for "less than zero" does not catch it.
 */
#pragma once

#include "codes/types.h"

inline constexpr FailureCode kErrInterrupted = 1000;
