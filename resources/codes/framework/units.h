/*
 * Menus and names for units of length and resolution, and the event for a change of unit. There
 * are separate menus for image resolution, printer resolution and screen frequency, and three
 * length menus that differ in whether they also offer pixels and percent. The names are in two
 * lists, one for lengths and one for resolutions.
 */
#pragma once

#include "codes/types.h"

inline constexpr EventNumber kEventUnitChanged = 1002;

inline constexpr MenuNumber kMenuImageResUnits = 26160;
inline constexpr MenuNumber kMenuPrinterResUnits = 26161;
inline constexpr MenuNumber kMenuScreenFreqUnits = 26162;
// The three length menus do not offer the same choices, so an item's position in one need not mean
// the same unit in another. Convert through the unit, not through the position.
inline constexpr MenuNumber kMenuLengthUnits = 26163;
inline constexpr MenuNumber kMenuPixelsAndLengthUnits = 26164;
inline constexpr MenuNumber kMenuPercentPixelsAndLengthUnits = 26165;

// The name of each unit for exactly one, then for any other amount.
inline constexpr ListNumber kListLengthUnits = 1007;
// The nth unit has its singular at 2n - 1 and its plural at 2n. Centimeter is the third, so it has
// 5 and 6. A new unit needs two positions, and putting it in the middle shifts all the later ones.
inline constexpr ListItem kTextUnitPixel = {kListLengthUnits, 1};
inline constexpr ListItem kTextUnitPixels = {kListLengthUnits, 2};
inline constexpr ListItem kTextUnitInch = {kListLengthUnits, 3};
inline constexpr ListItem kTextUnitInches = {kListLengthUnits, 4};
inline constexpr ListItem kTextUnitCentimeter = {kListLengthUnits, 5};
inline constexpr ListItem kTextUnitCentimeters = {kListLengthUnits, 6};
inline constexpr ListItem kTextUnitPoint = {kListLengthUnits, 7};
inline constexpr ListItem kTextUnitPoints = {kListLengthUnits, 8};
inline constexpr ListItem kTextUnitPica = {kListLengthUnits, 9};
inline constexpr ListItem kTextUnitPicas = {kListLengthUnits, 10};
inline constexpr ListItem kTextUnitColumn = {kListLengthUnits, 11};
inline constexpr ListItem kTextUnitColumns = {kListLengthUnits, 12};
inline constexpr ListNumber kListResolutionUnits = 1008;
// The same pairing as for lengths, counted afresh from 1 in its own list: position 3 is one pixel
// per centimeter here, but one inch in the length list.
inline constexpr ListItem kTextUnitPixelPerInch = {kListResolutionUnits, 1};
inline constexpr ListItem kTextUnitPixelsPerInch = {kListResolutionUnits, 2};
inline constexpr ListItem kTextUnitPixelPerCentimeter = {kListResolutionUnits, 3};
inline constexpr ListItem kTextUnitPixelsPerCentimeter = {kListResolutionUnits, 4};
