/*
 * Numbers the views, menus, alert and texts for printing screens. Of the views only
 * kViewInkScreens lies at 29400, where the menus, alert and strings begin too.
 */
#pragma once

#include "codes/foundation.h"

inline constexpr ViewNumber kViewBitmapScreen = 1890;
inline constexpr ViewNumber kViewGrayScreen = 2060;
inline constexpr ViewNumber kViewAutoScreens = 2090;
inline constexpr ViewNumber kViewSpotFunction = 2100;
inline constexpr ViewNumber kViewInkScreens = 29400;

inline constexpr MenuNumber kMenuDotShapes = 29400;
inline constexpr MenuNumber kMenuProcessInks = 29401;
inline constexpr MenuNumber kMenuDuotoneInks = 29402;
inline constexpr MenuNumber kMenuPlainDotShapes = 29403;

inline constexpr AlertNumber kAlertBadSpotFunction = 29400;

/* Items 52 and 53 speak of one screen, 54 and 55 of several, with loading before saving in both
   pairs. */
inline constexpr ListItem kTextLoadingScreen = {kListOperations, 52};
inline constexpr ListItem kTextSavingScreen = {kListOperations, 53};
inline constexpr ListItem kTextLoadingScreens = {kListOperations, 54};
inline constexpr ListItem kTextSavingScreens = {kListOperations, 55};

inline constexpr StringNumber kStringScreenFileName = 29400;
inline constexpr StringNumber kStringScreensFileName = 29401;
