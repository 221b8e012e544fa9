#pragma once

#include "codes/types.h"

inline constexpr FailureCode kErrTemplateMissing = -31000;
inline constexpr FailureCode kErrNoRoomForArtwork = -31001;

inline constexpr CommandNumber kCmdPlaceArtwork = 31000;

inline constexpr ListNumber kListTemplateTexts = 31000;
inline constexpr ListItem kTextOpenTemplate = {kListTemplateTexts, 1};
inline constexpr ListItem kTextDrawingTemplate = {kListTemplateTexts, 2};
