/*
 * Failure codes and format names for BMP and PNG. The TIFF codes from -29710 on belong to the same
 * range, so new codes here must stay clear of them.
 */
#pragma once

#include "codes/formats.h"

inline constexpr FailureCode kErrPictureTooLarge = -29700;
inline constexpr FailureCode kErrBmpPacking = -29701;

inline constexpr ListItem kTextBmpFormat = {kListFormatNames, 13};
inline constexpr ListItem kTextPngFormat = {kListFormatNames, 14};
