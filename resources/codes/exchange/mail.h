/*
 * Numbers the mail commands, alerts, failure and texts.
 */
#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdSendByMail = 2900;
inline constexpr CommandNumber kCmdAttachToMail = 10907;

inline constexpr AlertNumber kAlertNoMail = 10075;
/* Alert 29520 and list 29520 are separate resources under one number. */
inline constexpr AlertNumber kAlertMailOpensNext = 29520;

inline constexpr FailureCode kErrMail = -925;

inline constexpr ListNumber kListMail = 29520;
inline constexpr ListItem kTextSendByMail = {kListMail, 1};
inline constexpr ListItem kTextNamelessAttachment = {kListMail, 2};
