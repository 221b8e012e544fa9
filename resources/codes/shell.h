#pragma once

#include "codes/framework.h"

inline constexpr EventNumber kChangeDisplayPreferences = 4001;
inline constexpr EventNumber kChangeUnitPreferences = 4002;
inline constexpr EventNumber kChangeSliderPreferences = 4003;

inline constexpr StringNumber kStringShowStatusLine = 68;
inline constexpr StringNumber kStringHideStatusLine = 69;

inline constexpr IconNumber kIconApplication = 100;
