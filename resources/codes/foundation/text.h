/*
 * General texts from the framework and common lists: the untitled name, size units, two forms of
 * ellipsis and the word for a copy. Both lists are declared in foundation.h and also supply items
 * to other headers.
 */
#pragma once

#include "codes/foundation.h"

inline constexpr ListItem kTextUntitled = {kListFramework, 8};
inline constexpr ListItem kTextKilobytes = {kListCommon, 1};
inline constexpr ListItem kTextMegabytes = {kListCommon, 2};
inline constexpr ListItem kTextEllipsis = {kListCommon, 3};
inline constexpr ListItem kTextPlainEllipsis = {kListCommon, 4};
inline constexpr ListItem kTextCopyWord = {kListCommon, 115};
