#pragma once

#include "codes/types.h"

inline constexpr StringNumber kStringOpenAsTitle = 9;
inline constexpr StringNumber kStringSaveLayersTitle = 26800;
inline constexpr StringNumber kStringFlattenCopy = 26801;
inline constexpr StringNumber kStringStoreThumbnail = 26802;

inline constexpr AlertNumber kAlertFileHoldsMore = 26850;
inline constexpr int kAnswerReplaceAnyway = 3;
