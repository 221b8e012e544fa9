/*
 * Names item 90 of the common text list for PostScript printing.
 */
#pragma once

#include "codes/foundation.h"

inline constexpr ListItem kTextJpegNeedsLevel2 = {kListCommon, 90};
