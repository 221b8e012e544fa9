/*
 * Numbers what the activities show and ask: a command, alerts, and one list whose items 1 to 6
 * name layers while 7 and 8 ask for a tone or colour.
 */
#pragma once

#include "codes/types.h"

/* Equal to kButtonNewPage, which puts this command behind that button; the two have to change
   together. */
inline constexpr CommandNumber kCmdNewPage = 10290;

inline constexpr AlertNumber kAlertLargeRedEye = 10073;
inline constexpr AlertNumber kAlertScreenSizeAlready = 30200;
inline constexpr AlertNumber kAlertDrawOvalFirst = 30201;
inline constexpr AlertNumber kAlertWhichSizeToKeep = 30202;
inline constexpr AlertNumber kAlertPaintFirst = 30203;

inline constexpr ListNumber kListActivityTexts = 30200;
inline constexpr ListItem kTextDrawingLayer = {kListActivityTexts, 1};
inline constexpr ListItem kTextHandColoringLayer = {kListActivityTexts, 2};
inline constexpr ListItem kTextPatchesLayer = {kListActivityTexts, 3};
inline constexpr ListItem kTextTouchUpsLayer = {kListActivityTexts, 4};
inline constexpr ListItem kTextCutOutLayer = {kListActivityTexts, 5};
inline constexpr ListItem kTextPaintedPartLayer = {kListActivityTexts, 6};
inline constexpr ListItem kTextPickTone = {kListActivityTexts, 7};
inline constexpr ListItem kTextPickNewColor = {kListActivityTexts, 8};
