/*
 * Numbers the mode change command and its channel limit failure.
 */
#pragma once

#include "codes/framework.h"

inline constexpr FailureCode kErrTooManyChannelsForMode = -29610;

inline constexpr CommandNumber kCmdChangeMode = 5024;
