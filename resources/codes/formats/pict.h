/*
 * Failure codes, one alert and the format name for PICT. The number after each failure code is the
 * same 16-bit word read without its sign: 65536 - 25360 = 40176.
 */
#pragma once

#include "codes/formats.h"

inline constexpr FailureCode kErrPictTooWide = -25360;   // 40176
inline constexpr FailureCode kErrPictContent = -25350;   // 40186
inline constexpr FailureCode kErrPictBadFrame = -25340;  // 40196

inline constexpr AlertNumber kAlertOddPictVersion = 3073;

inline constexpr ListItem kTextPictFormat = {kListFormatNames, 6};
