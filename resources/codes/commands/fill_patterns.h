/*
 * Numbers the menu of fill patterns and the patterns themselves.
 */
#pragma once

#include "codes/types.h"

inline constexpr MenuNumber kMenuFillPatterns = 27202;

/* Six patterns run from 27210 through 27215 without a gap. */
inline constexpr PatternNumber kPatternDots = 27210;
inline constexpr PatternNumber kPatternStripes = 27211;
inline constexpr PatternNumber kPatternChecks = 27212;
inline constexpr PatternNumber kPatternStars = 27213;
inline constexpr PatternNumber kPatternHearts = 27214;
inline constexpr PatternNumber kPatternBricks = 27215;
