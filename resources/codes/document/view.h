/*
 * Numbers the failures for hidden targets, and the edges command with its texts, button and
 * patterns.
 */
#pragma once

#include "codes/foundation.h"

inline constexpr FailureCode kErrTargetLayerHidden = -25800;
/* Several hidden channels and a single one have separate codes, -25810 and -25820. */
inline constexpr FailureCode kErrTargetChannelsHidden = -25810;
inline constexpr FailureCode kErrTargetChannelHidden = -25820;

inline constexpr CommandNumber kCmdToggleEdges = 1015;

inline constexpr ListItem kTextShowEdges = {kListCommandTexts, 3};
inline constexpr ListItem kTextHideEdges = {kListCommandTexts, 4};

/* The string and the icon share 26651, following kStringRulerOrigin at 26650. */
inline constexpr StringNumber kStringMagnificationButton = 26651;
inline constexpr IconNumber kIconMagnificationArrow = 26651;

inline constexpr PatternNumber kPatternEdges = 1000;
inline constexpr PatternNumber kPatternFaintEdges = 1001;
