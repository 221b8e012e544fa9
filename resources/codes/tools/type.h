/*
 * Gives the numbers by which code names the type tool's commands, view, menus, alert, cursor, icon
 * and texts, all as compile-time constants.
 */
#pragma once

#include "codes/foundation.h"

inline constexpr CommandNumber kCmdPlaceType = 5032;
inline constexpr CommandNumber kCmdPaintedLettering = 10047;

inline constexpr ViewNumber kViewType = 2240;
/* Shares 2240 with the view above, while the units menu shares 28650 with the icon and the list; a
   renumbering has to look at each use separately. */
inline constexpr MenuNumber kMenuTypeFonts = 2240;
inline constexpr MenuNumber kMenuTypeUnits = 28650;
inline constexpr AlertNumber kAlertNoLayerForLettering = 10015;

inline constexpr CursorNumber kCursorType = 1027;
inline constexpr IconNumber kIconTypeTool = 28650;

inline constexpr ListItem kTextPlacingType = {kListOperations, 71};

inline constexpr ListNumber kListTypeTool = 28650;
inline constexpr ListItem kTextTypeTool = {kListTypeTool, 1};
inline constexpr ListItem kTextTypeHint = {kListTypeTool, 2};
inline constexpr ListItem kTextLetteringLayer = {kListTypeTool, 3};
inline constexpr ListItem kTextTypePoints = {kListTypeTool, 4};
inline constexpr ListItem kTextTypePixels = {kListTypeTool, 5};
inline constexpr ListItem kTextMissingLetters = {kListTypeTool, 6};
