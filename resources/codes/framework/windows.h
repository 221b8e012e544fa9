/*
 * Icons for alerts and the strings for the standard buttons and the frame title. The icon numbers
 * are those of the standard Windows icons, so they refer to system icons and not to the program's
 * own.
 */
#pragma once

#include "codes/types.h"

inline constexpr IconNumber kIconAlertStop = 32513;
inline constexpr IconNumber kIconAlertQuestion = 32514;
inline constexpr IconNumber kIconAlertWarning = 32515;
inline constexpr IconNumber kIconAlertInformation = 32516;

inline constexpr StringNumber kStringOk = 82;
inline constexpr StringNumber kStringCancel = 83;
inline constexpr StringNumber kStringFrameTitle = 10002;
