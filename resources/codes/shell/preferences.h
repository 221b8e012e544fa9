#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdGeneralPreferences = 2301;
inline constexpr CommandNumber kCmdUnitPreferences = 2303;
inline constexpr CommandNumber kCmdTransparencyOptions = 2312;

inline constexpr ViewNumber kViewGeneralPreferences = 1200;
inline constexpr ViewNumber kViewMorePreferences = 1202;
inline constexpr ViewNumber kViewUnitPreferences = 1220;
inline constexpr ViewNumber kViewTransparencyOptions = 2800;
inline constexpr AlertNumber kAlertResetPalettes = 1201;

// Each group in the order of ToolCursor.
inline constexpr PictureNumber kPictureStandardBrushCursor = 1200;
inline constexpr PictureNumber kPicturePreciseBrushCursor = 1201;
inline constexpr PictureNumber kPictureBrushSizeCursor = 1202;
inline constexpr PictureNumber kPictureStandardToolCursor = 1203;
inline constexpr PictureNumber kPicturePreciseToolCursor = 1204;

inline constexpr ColorTableNumber kColorTableGridPresets = 2800;

inline constexpr MenuNumber kMenuColorPickers = 26200;
inline constexpr MenuNumber kMenuInterpolations = 26201;
inline constexpr MenuNumber kMenuRulerUnits = 26202;
inline constexpr MenuNumber kMenuColumnUnits = 26203;
inline constexpr MenuNumber kMenuGridPresets = 26204;
