/*
 * Numbers the About view and its texts, items 1 to 5 of list 30800: credits first, then messages
 * for stages of preparation.
 */
#pragma once

#include "codes/types.h"

inline constexpr ViewNumber kViewAbout = 2840;

inline constexpr ListNumber kListAboutTexts = 30800;
inline constexpr ListItem kTextCreditsHeading = {kListAboutTexts, 1};
inline constexpr ListItem kTextCredits = {kListAboutTexts, 2};
inline constexpr ListItem kTextStageOfPreferences = {kListAboutTexts, 3};
inline constexpr ListItem kTextPreparingScratch = {kListAboutTexts, 4};
inline constexpr ListItem kTextArrangingWindows = {kListAboutTexts, 5};
