#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdArrangeWords = 5054;
inline constexpr CommandNumber kCmdAddWords = 10182;
inline constexpr CommandNumber kCmdChangeWords = 29200;
inline constexpr CommandNumber kCmdMoveWords = 29201;

inline constexpr ViewNumber kViewWords = 10207;
inline constexpr ViewNumber kViewWordsOptions = 29200;
inline constexpr MenuNumber kMenuWordsFonts = 29200;
inline constexpr AlertNumber kAlertDamagedWords = 29200;
inline constexpr AlertNumber kAlertWordsStayUpright = 29201;

inline constexpr ListNumber kListWordsTexts = 29200;
inline constexpr ListItem kTextWordsTool = {kListWordsTexts, 1};
inline constexpr ListItem kHintWordsTool = {kListWordsTexts, 2};
inline constexpr ListItem kTextPickWordsColor = {kListWordsTexts, 3};
