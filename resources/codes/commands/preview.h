/*
 * Numbers the filter view and the unit signs, both under 26950.
 */
#pragma once

#include "codes/framework.h"

inline constexpr ViewNumber kViewFilter = 26950;

inline constexpr ListNumber kListFilterUnits = 26950;
inline constexpr ListItem kTextPercentSign = {kListFilterUnits, 1};
inline constexpr ListItem kTextDegreeSign = {kListFilterUnits, 2};
