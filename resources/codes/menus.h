/*
 * The full menu bar and the numbers of its menus and submenus. The values from 1 to 30 have gaps
 * at 14, 15 and 17 to 19. Panel menus continue the series in other headers, with 37 for channels
 * and 41 for layers, so a new menu must avoid those as well.
 */
#pragma once

#include "codes/types.h"

/* One above the short menu bar, 128, in framework.h. */
inline constexpr MenuBarNumber kMenuBarFull = 129;

inline constexpr MenuNumber kMenuFile = 1;
inline constexpr MenuNumber kMenuEdit = 2;
inline constexpr MenuNumber kMenuGallery = 3;
inline constexpr MenuNumber kMenuOrientation = 4;
inline constexpr MenuNumber kMenuSize = 5;
inline constexpr MenuNumber kMenuAllFilters = 6;
inline constexpr MenuNumber kMenuSelections = 7;
inline constexpr MenuNumber kMenuLayers = 8;
inline constexpr MenuNumber kMenuView = 9;
inline constexpr MenuNumber kMenuHelp = 10;
inline constexpr MenuNumber kMenuWindow = 11;
inline constexpr MenuNumber kMenuQuality = 12;
inline constexpr MenuNumber kMenuEffects = 13;
inline constexpr MenuNumber kMenuTools = 16;
/* From here on the numbers run without a gap from 20 to 30, so a further menu has to go after the
   last one. */
inline constexpr MenuNumber kMenuGetPhoto = 20;
inline constexpr MenuNumber kMenuExport = 21;
inline constexpr MenuNumber kMenuPreferences = 22;
inline constexpr MenuNumber kMenuPalettes = 23;
inline constexpr MenuNumber kMenuArtistic = 24;
inline constexpr MenuNumber kMenuBlur = 25;
inline constexpr MenuNumber kMenuDistort = 26;
inline constexpr MenuNumber kMenuSelectWith = 27;
inline constexpr MenuNumber kMenuChangeOutline = 28;
inline constexpr MenuNumber kMenuCleanEdges = 29;
inline constexpr MenuNumber kMenuChannels = 30;
