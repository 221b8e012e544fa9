/*
 * Numbers the commands for full menus and for copies in fewer colours, and the alerts and texts
 * around an activity. The alerts lie in two ranges, 10009 to 10067 and from 30000 up, and 30000 is
 * also the number of the text list.
 */
#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdFullMenus = 10150;
inline constexpr CommandNumber kCmdSeveralPhotos = 10186;
/* Equal to kButtonFewColorsCopy, as the next is to kButtonGreyCopy, so each command and its button
   have to change together. */
inline constexpr CommandNumber kCmdFewColorsCopy = 13503;
inline constexpr CommandNumber kCmdGreyCopy = 13504;

inline constexpr AlertNumber kAlertFinishActivity = 10009;
inline constexpr AlertNumber kAlertLayersMerged = 10014;
inline constexpr AlertNumber kAlertUnfinishedActivity = 10017;
inline constexpr AlertNumber kAlertNoPhotoToChange = 10018;
inline constexpr AlertNumber kAlertNoPhotoToShare = 10029;
inline constexpr AlertNumber kAlertWhichColors = 10067;
inline constexpr AlertNumber kAlertNotForThisPhoto = 30000;
inline constexpr AlertNumber kAlertNotForProjects = 30002;

inline constexpr ListNumber kListGuideTexts = 30000;
inline constexpr ListItem kTextShortMenus = {kListGuideTexts, 1};
inline constexpr ListItem kTextFullMenus = {kListGuideTexts, 2};
inline constexpr ListItem kTextUnfinishedLayer = {kListGuideTexts, 3};
inline constexpr ListItem kTextDoneTab = {kListGuideTexts, 4};
inline constexpr ListItem kTextCloseTab = {kListGuideTexts, 5};
inline constexpr ListItem kTextDoneTabHelp = {kListGuideTexts, 6};
inline constexpr ListItem kTextColumnTitle = {kListGuideTexts, 7};
inline constexpr ListItem kTextStripTitle = {kListGuideTexts, 8};
