#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdSearchHelp = 8960;
inline constexpr CommandNumber kCmdHelpTopics = 8961;
inline constexpr CommandNumber kCmdHelpOnKeys = 8962;
inline constexpr CommandNumber kCmdHelpFinder = 10258;
inline constexpr CommandNumber kCmdHelp = 10801;

inline constexpr int32_t kHelpContents = 1017;
inline constexpr int32_t kHelpOnTrimming = 6305;
inline constexpr int32_t kHelpOnLight = 6306;
inline constexpr int32_t kHelpOnSelecting = 6308;
inline constexpr int32_t kHelpOnLayers = 6309;
inline constexpr int32_t kHelpOnEffects = 6311;
inline constexpr int32_t kHelpOnWords = 6313;
inline constexpr int32_t kHelpOnLooking = 6303;
inline constexpr int32_t kHelpOnPreferences = 6319;
inline constexpr int32_t kHelpOnKeys = 6500;

inline constexpr ListNumber kListHelp = 26250;
inline constexpr ListItem kTextHelpTitle = {kListHelp, 1};
inline constexpr ListItem kTextHelpSearch = {kListHelp, 2};
inline constexpr ListItem kTextHelpBack = {kListHelp, 3};
inline constexpr ListItem kTextHelpClose = {kListHelp, 4};
inline constexpr ListItem kTextHelpNothingFound = {kListHelp, 5};
