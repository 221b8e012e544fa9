#pragma once

#include "codes/types.h"

inline constexpr EventNumber kEventUnitChanged = 1002;

inline constexpr MenuNumber kMenuImageResUnits = 26160;
inline constexpr MenuNumber kMenuPrinterResUnits = 26161;
inline constexpr MenuNumber kMenuScreenFreqUnits = 26162;
inline constexpr MenuNumber kMenuLengthUnits = 26163;
inline constexpr MenuNumber kMenuPixelsAndLengthUnits = 26164;
inline constexpr MenuNumber kMenuPercentPixelsAndLengthUnits = 26165;
