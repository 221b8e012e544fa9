/*
 * Gives the colour adjustment commands their numbers and places their texts in a list of their
 * own.
 */
#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdNegative = 1701;
inline constexpr CommandNumber kCmdPosterize = 1704;
inline constexpr CommandNumber kCmdColorBalance = 1803;
inline constexpr CommandNumber kCmdBrightnessContrast = 1804;
inline constexpr CommandNumber kCmdBlackAndWhite = 1805;
inline constexpr CommandNumber kCmdAutomaticCorrection = 1808;
/* This sits directly between kCmdSpinBlurItem, 10076, and kCmdExportJpeg, 10078, so neither
   neighbour can grow into a run across it. */
inline constexpr CommandNumber kCmdHueSaturation = 10077;
inline constexpr CommandNumber kCmdRemoveColorCast = 27820;

/* Items count from 1 and run to 12 without a gap, so a new text takes 13; a text inserted earlier
   would shift the meaning of each later item. */
inline constexpr ListNumber kListAdjustments = 27800;
inline constexpr ListItem kTextBrightness = {kListAdjustments, 1};
inline constexpr ListItem kTextContrast = {kListAdjustments, 2};
inline constexpr ListItem kTextCyanRed = {kListAdjustments, 3};
inline constexpr ListItem kTextMagentaGreen = {kListAdjustments, 4};
inline constexpr ListItem kTextYellowBlue = {kListAdjustments, 5};
inline constexpr ListItem kTextHueShift = {kListAdjustments, 6};
inline constexpr ListItem kTextSaturationChange = {kListAdjustments, 7};
inline constexpr ListItem kTextLightnessChange = {kListAdjustments, 8};
inline constexpr ListItem kTextPosterLevels = {kListAdjustments, 9};
inline constexpr ListItem kTextCastAmount = {kListAdjustments, 10};
inline constexpr ListItem kTextClickOnGrey = {kListAdjustments, 11};
inline constexpr ListItem kTextNoCastFound = {kListAdjustments, 12};
