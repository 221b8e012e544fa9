/*
 * Numbers the commands, alerts, views, menu and texts of the tray that holds photos. 30400 serves
 * an alert, a view, a menu and a list, and the type tells them apart.
 */
#pragma once

#include "codes/types.h"

/* 10056, 10095 and 10097 are also button numbers in buttons.h and must stay equal to them; 10098
   has no button there. */
inline constexpr CommandNumber kCmdPutInTray = 10056;
inline constexpr CommandNumber kCmdOpenFromTray = 10095;
inline constexpr CommandNumber kCmdAddFromTray = 10097;
inline constexpr CommandNumber kCmdDeleteFromTray = 10098;

inline constexpr AlertNumber kAlertChooseHeldPhoto = 10025;
inline constexpr AlertNumber kAlertDeleteHeldPhoto = 10058;
inline constexpr AlertNumber kAlertTrayIsFilling = 10059;
inline constexpr AlertNumber kAlertKeepBeforeClosing = 10061;
inline constexpr AlertNumber kAlertTrayIsEmpty = 30400;
inline constexpr AlertNumber kAlertKeepBeforeMerging = 30401;

inline constexpr FailureCode kErrHeldPhotoIsOpen = -49;

inline constexpr ViewNumber kViewHoldPanel = 30400;
inline constexpr ViewNumber kViewPutInTray = 30401;

inline constexpr MenuNumber kMenuHoldPanel = 30400;

inline constexpr ListNumber kListHoldTexts = 30400;
inline constexpr ListItem kTextHoldTray = {kListHoldTexts, 1};
inline constexpr ListItem kTextHoldFolder = {kListHoldTexts, 2};
inline constexpr ListItem kTextHolding = {kListHoldTexts, 3};
inline constexpr ListItem kTextDeletingHeld = {kListHoldTexts, 4};
