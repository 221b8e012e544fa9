#pragma once

#include "codes/types.h"

inline constexpr IconNumber kIconNoThumbnail = 30600;
inline constexpr IconNumber kIconMissingFile = 30601;

inline constexpr ListNumber kListGalleryTexts = 30600;
inline constexpr ListItem kTextNoThumbnail = {kListGalleryTexts, 1};
inline constexpr ListItem kTextMissingFile = {kListGalleryTexts, 2};
