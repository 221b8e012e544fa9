/*
 * Numbers the ruler commands, texts and cursor.
 */
#pragma once

#include "codes/foundation.h"

inline constexpr CommandNumber kCmdToggleRulers = 1002;
inline constexpr CommandNumber kCmdSetRulerOrigin = 5000;

/* Items 1 and 2 are a show and hide pair; view.h continues the same list with 3 and 4. */
inline constexpr ListItem kTextShowRulers = {kListCommandTexts, 1};
inline constexpr ListItem kTextHideRulers = {kListCommandTexts, 2};
inline constexpr StringNumber kStringRulerOrigin = 26650;

inline constexpr CursorNumber kCursorRulerOrigin = 1100;
