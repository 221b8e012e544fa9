/*
 * Numbers the commands, alerts, views and texts for changing the size of an image or its canvas.
 */
#pragma once

#include "codes/framework.h"

inline constexpr CommandNumber kCmdImageSize = 1030;
inline constexpr CommandNumber kCmdCanvasSize = 1031;

inline constexpr AlertNumber kAlertCanvasCutsPhoto = 3041;
/* The alert and the text kTextSizeTooLarge are separate resources: 27000 names an alert here and a
   list below. */
inline constexpr AlertNumber kAlertSizeTooLarge = 27000;

inline constexpr ViewNumber kViewImageSize = 1460;
inline constexpr ViewNumber kViewSimpleImageSize = 1462;
inline constexpr ViewNumber kViewCanvasSize = 1470;
inline constexpr ViewNumber kViewAutoResolution = 1480;

inline constexpr ListNumber kListSizeTexts = 27000;
inline constexpr ListItem kTextPixelsOfSize = {kListSizeTexts, 1};
inline constexpr ListItem kTextSizeTooLarge = {kListSizeTexts, 2};
