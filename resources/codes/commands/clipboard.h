/*
 * Numbers the paste and drop shadow commands, their alerts and the names given to new layers.
 */
#pragma once

#include "codes/framework.h"

inline constexpr CommandNumber kCmdPasteInto = 1040;
inline constexpr CommandNumber kCmdPasteAsLayer = 1107;
inline constexpr CommandNumber kCmdPasteBehind = 5068;
inline constexpr CommandNumber kCmdDropShadow = 10028;

/* Alerts are numbered apart from commands: kCmdDropShadow, 10028, lies between two of these
   without a clash. */
inline constexpr AlertNumber kAlertCannotAddLayer = 10001;
inline constexpr AlertNumber kAlertNothingToPaste = 10010;
inline constexpr AlertNumber kAlertDropOnPhoto = 10048;

inline constexpr ListNumber kListClipboard = 27500;
inline constexpr ListItem kTextShadowLayer = {kListClipboard, 1};
inline constexpr ListItem kTextObjectLayer = {kListClipboard, 2};
