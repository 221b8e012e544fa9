#pragma once

#include "codes/types.h"

inline constexpr ViewNumber kViewLabelSheet = 10220;

inline constexpr MenuNumber kMenuSheetGroups = 31000;
