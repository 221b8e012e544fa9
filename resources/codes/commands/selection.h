/*
 * Numbers the commands that make, change, float, load and save selections, with the views and
 * texts they need.
 */
#pragma once

#include "codes/framework.h"

/* One command serves both directions, which is why there are two texts for it, kTextFloat and
   kTextSetDown. */
inline constexpr CommandNumber kCmdFloatOrSetDown = 1003;
inline constexpr CommandNumber kCmdDeselect = 1016;
inline constexpr CommandNumber kCmdSelectAll = 1017;
inline constexpr CommandNumber kCmdInverseSelection = 1018;
inline constexpr CommandNumber kCmdBorderSelection = 1035;
inline constexpr CommandNumber kCmdFeatherSelection = 1036;
inline constexpr CommandNumber kCmdSmoothSelection = 1108;
inline constexpr CommandNumber kCmdExpandSelection = 1109;
inline constexpr CommandNumber kCmdContractSelection = 1110;
inline constexpr CommandNumber kCmdLoadSelection = 1200;
inline constexpr CommandNumber kCmdSaveSelection = 1300;
inline constexpr CommandNumber kCmdDropSelection = 5001;
inline constexpr CommandNumber kCmdFloatSelection = 5007;
/* Entering and leaving have a number each, unlike kCmdFloatOrSetDown, where one number covers
   both. */
inline constexpr CommandNumber kCmdEnterQuickMask = 5034;
inline constexpr CommandNumber kCmdExitQuickMask = 5035;
inline constexpr CommandNumber kCmdFloatCopy = 5069;

inline constexpr AlertNumber kAlertNothingSelected = 3057;

/* Five commands have a view here, but the numbers share no offset: border goes from 1035 to 1820,
   smooth from 1108 to 2530. */
inline constexpr ViewNumber kViewBorderSelection = 1820;
inline constexpr ViewNumber kViewFeatherSelection = 1830;
inline constexpr ViewNumber kViewSmoothSelection = 2530;
inline constexpr ViewNumber kViewExpandSelection = 2550;
inline constexpr ViewNumber kViewContractSelection = 2560;

/* These two come from kListOperations, not from the list declared below, so their item numbers
   belong to that list. */
inline constexpr ListItem kTextEnteringQuickMask = {kListOperations, 73};
inline constexpr ListItem kTextSelecting = {kListOperations, 85};

inline constexpr ListNumber kListSelectionTexts = 27100;
inline constexpr ListItem kTextFloat = {kListSelectionTexts, 1};
inline constexpr ListItem kTextSetDown = {kListSelectionTexts, 2};
