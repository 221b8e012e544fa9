/*
 * Numbers the new image command, view, menu, texts and alert.
 */
#pragma once

#include "codes/framework.h"

inline constexpr CommandNumber kCmdNewWithoutDialog = 11;

/* View, menu and string all use 1250, one in each numbering. */
inline constexpr ViewNumber kViewNewImage = 1250;
inline constexpr MenuNumber kMenuNewImageModes = 1250;
inline constexpr StringNumber kStringNewImageSize = 1250;
inline constexpr AlertNumber kAlertNewImageNotValid = 3069;
inline constexpr ListItem kTextNewOperation = {kListFileOperations, 5};
