#pragma once

#include "codes/product/types.h"

inline constexpr CommandNumber kCmdSeveralOnSheet = 13501;
inline constexpr ButtonNumber kButtonChooseSheet = 12220;

inline constexpr PageNumber kPageStepSheet = 22215;
inline constexpr PageNumber kPageStepPrintLabels = 22216;

inline constexpr ViewNumber kViewNUp = 10410;
inline constexpr MenuNumber kMenuCopies = 31400;

inline constexpr ListNumber kListNUpTexts = 10310;
inline constexpr ListItem kTextPlainPaper = {kListNUpTexts, 1};
inline constexpr ListItem kTextTooManyCopies = {kListNUpTexts, 2};
inline constexpr ListItem kTextChooseFewerCopies = {kListNUpTexts, 3};
inline constexpr ListItem kTextFoldedCardFitsOnce = {kListNUpTexts, 4};
