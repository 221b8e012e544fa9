/*
 * The common base of the format headers. It holds the list of format names, from which each of
 * them takes its own items, and the numbers of the JPEG views and menus.
 */
#pragma once

#include "codes/foundation.h"

inline constexpr AlertNumber kAlertModeNotOpened = 3150;

inline constexpr ViewNumber kViewJpegOptions = 2830;
inline constexpr ViewNumber kViewJpegSave = 2831;

inline constexpr MenuNumber kMenuJpegQualities = 2830;
inline constexpr MenuNumber kMenuJpegScans = 2831;

/* Item positions in this list are shared out over several headers: 1 to 6 and 9 to 15 are in use,
   so a new format must take another one. */
inline constexpr ListNumber kListFormatNames = 1006;
inline constexpr ListItem kTextJpegFormat = {kListFormatNames, 11};
