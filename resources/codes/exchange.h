/*
 * Numbers the command, alerts, failures and text for photos that are placed, dropped or handed
 * over.
 */
#pragma once

#include "codes/framework.h"

inline constexpr CommandNumber kCmdPlacePhoto = 20008;

inline constexpr AlertNumber kAlertOnePhotoOnly = 10004;
inline constexpr AlertNumber kAlertSaveBeforeHandingOver = 10072;

inline constexpr FailureCode kErrUnreadablePicture = -25880;
/* The failure is the negative of the list number, 29500. */
inline constexpr FailureCode kErrOnlyAddressDropped = -29500;

inline constexpr ListNumber kListExchange = 29500;
inline constexpr ListItem kTextTakeDrop = {kListExchange, 1};
