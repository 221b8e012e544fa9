#pragma once

#include "codes/shell.h"

inline constexpr CommandNumber kCmdPlugInFolder = 2309;
inline constexpr CommandNumber kCmdFirstRecentFile = 9856;  // the other three follow

inline constexpr MenuNumber kMenuFile = 1;
inline constexpr MenuNumber kMenuEdit = 2;
inline constexpr MenuNumber kMenuOrientation = 4;
inline constexpr MenuNumber kMenuView = 9;
inline constexpr MenuNumber kMenuHelp = 10;
inline constexpr MenuNumber kMenuWindow = 11;

inline constexpr AlertNumber kAlertNoSuchSource = 10037;

inline constexpr ViewNumber kViewAbout = 2840;

inline constexpr StringNumber kStringWorkAreaHint = 150;
inline constexpr StringNumber kStringRecentFileHelp = 151;
inline constexpr StringNumber kStringWindowItemHelp = 152;
inline constexpr StringNumber kStringFrameTitleWithPhoto = 154;
inline constexpr StringNumber kStringPlugInFolderTitle = 155;
inline constexpr StringNumber kStringPhotoInMemory = 156;
inline constexpr ListItem kTextOpenOperation = {kListFileOperations, 6};
