#pragma once

#include "codes/types.h"

inline constexpr MenuNumber kMenuPaintingModes = 800;
inline constexpr MenuNumber kMenuPaintingModesWithClear = 801;
inline constexpr MenuNumber kMenuRetouchModes = 802;
inline constexpr MenuNumber kMenuToningModes = 803;
inline constexpr MenuNumber kMenuSpongeModes = 804;
