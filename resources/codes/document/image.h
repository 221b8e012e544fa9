/*
 * Places the names of layers, masks, blends and channels in their lists. Layer and blend texts
 * share kListCommon with other headers, while channel names have a list of their own.
 */
#pragma once

#include "codes/foundation.h"

inline constexpr ListItem kTextBackgroundLayer = {kListCommon, 17};
inline constexpr ListItem kTextNumberedLayer = {kListCommon, 18};
inline constexpr ListItem kTextQuickMask = {kListCommon, 78};
inline constexpr ListItem kTextNormalBlend = {kListCommon, 111};
inline constexpr ListItem kTextThresholdBlend = {kListCommon, 112};
inline constexpr ListItem kTextMaskOfLayer = {kListCommon, 118};
inline constexpr ListItem kTextTransparencyOfLayer = {kListCommon, 125};

/* Channel names fill items 1 through 21 without a gap, so a new one takes 22. */
inline constexpr ListNumber kListChannelNames = 1003;
inline constexpr ListItem kTextChannelRGB = {kListChannelNames, 1};
inline constexpr ListItem kTextChannelCMYK = {kListChannelNames, 2};
inline constexpr ListItem kTextChannelIndexedColor = {kListChannelNames, 3};
inline constexpr ListItem kTextChannelComposite = {kListChannelNames, 4};
/* Black stands apart from the other inks, which are items 14 through 16, so the four CMYK names
   cannot be reached by counting up from cyan. */
inline constexpr ListItem kTextChannelBlack = {kListChannelNames, 5};
/* For one to four inks the item is 5 plus the number of inks: three inks give 5 + 3 = 8,
   kTextChannelThreeInks. */
inline constexpr ListItem kTextChannelOneInk = {kListChannelNames, 6};
inline constexpr ListItem kTextChannelTwoInks = {kListChannelNames, 7};
inline constexpr ListItem kTextChannelThreeInks = {kListChannelNames, 8};
inline constexpr ListItem kTextChannelFourInks = {kListChannelNames, 9};
inline constexpr ListItem kTextChannelIndex = {kListChannelNames, 10};
inline constexpr ListItem kTextChannelRed = {kListChannelNames, 11};
inline constexpr ListItem kTextChannelGreen = {kListChannelNames, 12};
inline constexpr ListItem kTextChannelBlue = {kListChannelNames, 13};
inline constexpr ListItem kTextChannelCyan = {kListChannelNames, 14};
inline constexpr ListItem kTextChannelMagenta = {kListChannelNames, 15};
inline constexpr ListItem kTextChannelYellow = {kListChannelNames, 16};
inline constexpr ListItem kTextChannelPrefix = {kListChannelNames, 17};
/* The Lab names come after the prefix, with the composite at 18 and its three channels at 19, 20
   and 21. */
inline constexpr ListItem kTextChannelLab = {kListChannelNames, 18};
inline constexpr ListItem kTextChannelLightness = {kListChannelNames, 19};
inline constexpr ListItem kTextChannelLabA = {kListChannelNames, 20};
inline constexpr ListItem kTextChannelLabB = {kListChannelNames, 21};
