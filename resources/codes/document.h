/*
 * Numbers the new window command, a format failure and the strings for document windows and file
 * dialogs.
 */
#pragma once

#include "codes/framework.h"

inline constexpr FailureCode kErrFormatCannotHoldImage = -25605;

inline constexpr CommandNumber kCmdNewWindow = 1001;

inline constexpr StringNumber kStringMagnification = 170;
inline constexpr StringNumber kStringSizeInPixels = 171;

/* Titles continue those in file_chooser.h: 7 and 11 there, 8, 12 and 13 here. */
inline constexpr StringNumber kStringOpenTitle = 8;
inline constexpr StringNumber kStringSaveAsTitle = 12;
inline constexpr StringNumber kStringSaveCopyTitle = 13;
inline constexpr StringNumber kStringLeaveOutChannels = 14;
inline constexpr StringNumber kStringAllFormats = 86;
