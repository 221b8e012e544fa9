#pragma once

#include "codes/formats.h"

inline constexpr FailureCode kErrDamagedTemplate = -29900;

inline constexpr ListItem kTextTemplateFormat = {kListFormatNames, 15};
