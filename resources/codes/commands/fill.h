/*
 * Numbers the fill, stroke and erase commands, with the alerts, failures, views, menus and texts
 * that go with them.
 */
#pragma once

#include "codes/framework.h"

inline constexpr CommandNumber kCmdDefinePattern = 1038;
inline constexpr CommandNumber kCmdTakeSnapshot = 1039;
inline constexpr CommandNumber kCmdFill = 1042;
inline constexpr CommandNumber kCmdStroke = 1043;
inline constexpr CommandNumber kCmdEraseImage = 5023;
inline constexpr CommandNumber kCmdUseAsPattern = 12106;

/* One alert for each thing that can be erased, with separate numbers for one channel and for
   several. */
inline constexpr AlertNumber kAlertErasePhoto = 3013;
inline constexpr AlertNumber kAlertEraseLayer = 3014;
inline constexpr AlertNumber kAlertEraseChannel = 3015;
inline constexpr AlertNumber kAlertEraseChannels = 3016;
inline constexpr AlertNumber kAlertNeedsSelection = 10008;
inline constexpr AlertNumber kAlertEverythingSelected = 10024;

inline constexpr FailureCode kErrPatternMode = -25170;
inline constexpr FailureCode kErrPatternColors = -25180;
inline constexpr FailureCode kErrSavedVersionUnreadable = -25220;
inline constexpr FailureCode kErrNoSavedVersion = -25230;
/* This code falls between its neighbours at -25230 and -25240, outside their steps of ten. */
inline constexpr FailureCode kErrNotInSavedVersion = -25235;
inline constexpr FailureCode kErrSavedVersionMode = -25240;
inline constexpr FailureCode kErrSavedVersionSize = -25250;

inline constexpr ViewNumber kViewFill = 1840;
inline constexpr ViewNumber kViewStroke = 1850;

inline constexpr MenuNumber kMenuFillSources = 27200;
/* The next menu number, 27202, is already taken by kMenuFillPatterns in fill_patterns.h. */
inline constexpr MenuNumber kMenuFillBlendModes = 27201;

/* Both prompts live in the shared kListCommon, so their item numbers must stay clear of those
   other headers use. */
inline constexpr ListItem kTextPickForeground = {kListCommon, 38};
inline constexpr ListItem kTextPickBackground = {kListCommon, 39};
