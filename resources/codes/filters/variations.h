/*
 * Numbers for the color variations command, its view and its menu. The view and the menu both use
 * 28990, so a number is unique only within its own kind.
 */
#pragma once

#include "codes/framework.h"

inline constexpr CommandNumber kCmdColorVariations = 10034;

inline constexpr ViewNumber kViewColorVariations = 28990;
inline constexpr MenuNumber kMenuVariationSteps = 28990;
