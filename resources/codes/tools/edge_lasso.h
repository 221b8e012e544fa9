#pragma once

#include "codes/foundation.h"

inline constexpr CommandNumber kCmdEdgeLasso = 5089;

inline constexpr ViewNumber kViewEdgeLassoOptions = 1442;
inline constexpr CursorNumber kCursorEdgeLasso = 1490;
inline constexpr IconNumber kIconEdgeLassoTool = 28420;

inline constexpr ListNumber kListEdgeLassoTexts = 28420;
inline constexpr ListItem kTextEdgeLassoTool = {kListEdgeLassoTexts, 1};
inline constexpr ListItem kHintEdgeLasso = {kListEdgeLassoTexts, 2};

inline constexpr FailureCode kErrTooSmallForEdges = -28420;
