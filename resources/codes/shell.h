#pragma once

#include "codes/framework.h"

inline constexpr CommandNumber kCmdMemoryDialog = 2304;

inline constexpr StringNumber kStringShowStatusLine = 68;
inline constexpr StringNumber kStringHideStatusLine = 69;

inline constexpr IconNumber kIconApplication = 100;

inline constexpr ViewNumber kViewMemory = 1230;
inline constexpr ViewNumber kViewScratchDisks = 1231;
inline constexpr ViewNumber kViewScratchDiskFull = 1232;
inline constexpr AlertNumber kAlertHomeDiskFull = 26210;
inline constexpr MenuNumber kMenuFirstScratchDisk = 1230;
inline constexpr MenuNumber kMenuSecondScratchDisk = 1231;
inline constexpr StringNumber kStringRootVolume = 153;
inline constexpr StringNumber kStringWhereSaved = 157;
