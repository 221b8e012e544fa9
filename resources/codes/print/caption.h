/*
 * Numbers the caption command and its view, each in its own kind.
 */
#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdCaption = 1137;

inline constexpr ViewNumber kViewCaption = 2760;
