#pragma once

#include "codes/tools/base.h"

inline constexpr IconNumber kIconSelectionMode = 28201;
inline constexpr IconNumber kIconQuickMaskMode = 28202;
inline constexpr IconNumber kIconWindowMode = 28203;
inline constexpr IconNumber kIconFullScreenWithMenus = 28204;
inline constexpr IconNumber kIconFullScreen = 28205;

inline constexpr ListItem kTextSelectionMode = {kListToolBase, 11};
inline constexpr ListItem kTextQuickMaskMode = {kListToolBase, 12};
inline constexpr ListItem kTextWindowMode = {kListToolBase, 13};
inline constexpr ListItem kTextFullScreenWithMenus = {kListToolBase, 14};
inline constexpr ListItem kTextFullScreen = {kListToolBase, 15};
inline constexpr ListItem kTextPaintColorSlot = {kListToolBase, 16};
inline constexpr ListItem kTextBackgroundColorSlot = {kListToolBase, 17};
