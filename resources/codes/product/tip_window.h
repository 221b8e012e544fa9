#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdShowAllTips = 23000;
inline constexpr CommandNumber kCmdShowNoTips = 23001;

inline constexpr ViewNumber kViewTip = 10500;

// A tip's number is that of its item.
inline constexpr ListNumber kListTips = 10003;
