/*
 * Places two texts about words in list 29290.
 */
#pragma once

#include "codes/types.h"

inline constexpr ListNumber kListShapeTexts = 29290;
inline constexpr ListItem kTextWordsLayer = {kListShapeTexts, 1};
inline constexpr ListItem kTextPaintingWords = {kListShapeTexts, 2};
