#pragma once

#include "codes/types.h"

inline constexpr ViewNumber kViewPageTurn = 10225;

inline constexpr ListNumber kListSideTexts = 31100;
inline constexpr ListItem kTextSideFront = {kListSideTexts, 1};
inline constexpr ListItem kTextSideBack = {kListSideTexts, 2};
inline constexpr ListItem kTextSideInside = {kListSideTexts, 3};
inline constexpr ListItem kTextSideInsideLeft = {kListSideTexts, 4};
inline constexpr ListItem kTextSideInsideRight = {kListSideTexts, 5};
inline constexpr ListItem kTextSideInsideTop = {kListSideTexts, 6};
inline constexpr ListItem kTextSideInsideBottom = {kListSideTexts, 7};
inline constexpr ListItem kTextSideHelp = {kListSideTexts, 8};
