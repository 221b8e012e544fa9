/*
 * Numbers at application level: the alert for a browser that is not there, and the texts for undo
 * and redo, including the one for when there is nothing to undo.
 */
#pragma once

#include "codes/foundation.h"

inline constexpr AlertNumber kAlertNoBrowser = 3751;

inline constexpr ListItem kTextUndo = {kListFramework, 5};
inline constexpr ListItem kTextRedo = {kListFramework, 6};
inline constexpr ListItem kTextNothingToUndo = {kListFramework, 11};
