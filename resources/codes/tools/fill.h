#pragma once

#include "codes/foundation.h"

inline constexpr CommandNumber kCmdBucketFill = 5027;
inline constexpr CommandNumber kCmdGradientFill = 5033;
inline constexpr CommandNumber kCmdBucketTool = 10051;

inline constexpr ViewNumber kViewBucketOptions = 1810;
inline constexpr ViewNumber kViewGradientOptions = 2230;
inline constexpr ViewNumber kViewEyedropperOptions = 2370;

inline constexpr MenuNumber kMenuSampleSizes = 28600;
inline constexpr MenuNumber kMenuBucketContents = 28601;
inline constexpr MenuNumber kMenuGradientKinds = 28602;
inline constexpr MenuNumber kMenuGradientShapes = 28603;

inline constexpr CursorNumber kCursorBucket = 1018;
inline constexpr CursorNumber kCursorGradient = 1022;
inline constexpr CursorNumber kCursorPreciseEyedropper = 1024;

inline constexpr IconNumber kIconEyedropperTool = 28600;
inline constexpr IconNumber kIconBucketTool = 28601;
inline constexpr IconNumber kIconGradientTool = 28602;

inline constexpr ListItem kTextFillingWithBucket = {kListOperations, 29};
inline constexpr ListItem kTextBlendingColors = {kListOperations, 72};

inline constexpr ListNumber kListFillTools = 28600;
inline constexpr ListItem kTextEyedropperTool = {kListFillTools, 1};
inline constexpr ListItem kTextEyedropperHint = {kListFillTools, 2};
inline constexpr ListItem kTextBucketTool = {kListFillTools, 3};
inline constexpr ListItem kTextBucketHint = {kListFillTools, 4};
inline constexpr ListItem kTextGradientTool = {kListFillTools, 5};
inline constexpr ListItem kTextGradientHint = {kListFillTools, 6};
inline constexpr ListItem kTextPickBackgroundHint = {kListFillTools, 7};
