/*
 * Numbers for the template format: a failure code, its format name, and the view and menu for
 * rasterizing. The view and menu share the number 29900, and the failure code is its negative.
 */
#pragma once

#include "codes/formats.h"

inline constexpr FailureCode kErrDamagedTemplate = -29900;

inline constexpr ListItem kTextTemplateFormat = {kListFormatNames, 15};

inline constexpr ViewNumber kViewRasterize = 29900;
inline constexpr MenuNumber kMenuRasterizeModes = 29900;
