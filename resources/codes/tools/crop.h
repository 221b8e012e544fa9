#pragma once

#include "codes/foundation.h"

inline constexpr CommandNumber kCmdCropTool = 10044;

inline constexpr FailureCode kErrScratchPadKeepsSize = -25610;

inline constexpr ViewNumber kViewCropOptions = 2380;
inline constexpr CursorNumber kCursorCrop = 1025;
inline constexpr IconNumber kIconCropTool = 28400;

inline constexpr ListNumber kListCropTexts = 28400;
inline constexpr ListItem kTextCropTool = {kListCropTexts, 1};
inline constexpr ListItem kHintDrawCropFrame = {kListCropTexts, 2};
inline constexpr ListItem kHintAdjustCropFrame = {kListCropTexts, 3};
inline constexpr ListItem kHintAdjustUprightCropFrame = {kListCropTexts, 4};

inline constexpr ListItem kTextCropping = {kListOperations, 82};
