/*
 * Numbers what the info panel and the status box show and offer. Commands choose a colour space
 * for each of two readouts, a unit of measure and the kind of status; menus, icons and label lists
 * supply the rest. Several numbers recur under different kinds, so a number means something only
 * together with its type.
 */
#pragma once

#include "codes/framework.h"

inline constexpr CommandNumber kCmdShowInfo = 1055;
inline constexpr CommandNumber kCmdInfoOptions = 1087;
/* For gray, RGB and HSB the second readout's command is the first's plus 23: 1056 + 23 = 1079 for
   RGB. The actual colour breaks the pattern, 1085 against 1086, so the offset cannot be used for
   all four. */
inline constexpr CommandNumber kCmdFirstReadoutActual = 1085;
inline constexpr CommandNumber kCmdFirstReadoutGray = 1060;
inline constexpr CommandNumber kCmdFirstReadoutRGB = 1056;
inline constexpr CommandNumber kCmdFirstReadoutHSB = 1057;
inline constexpr CommandNumber kCmdSecondReadoutActual = 1086;
inline constexpr CommandNumber kCmdSecondReadoutGray = 1083;
inline constexpr CommandNumber kCmdSecondReadoutRGB = 1079;
inline constexpr CommandNumber kCmdSecondReadoutHSB = 1080;
/* The five units take 1088 through 1092 in a row, directly after kCmdInfoOptions. */
inline constexpr CommandNumber kCmdUnitsPixels = 1088;
inline constexpr CommandNumber kCmdUnitsInches = 1089;
inline constexpr CommandNumber kCmdUnitsCentimeters = 1090;
inline constexpr CommandNumber kCmdUnitsPoints = 1091;
inline constexpr CommandNumber kCmdUnitsPicas = 1092;
inline constexpr CommandNumber kCmdStatusDocumentSize = 1144;
inline constexpr CommandNumber kCmdStatusMemory = 1145;
/* This number is far from the other two status commands, 1144 and 1145, so a range test over those
   misses it. */
inline constexpr CommandNumber kCmdStatusEfficiency = 5070;

/* The panel's view and its list of labels, kListInfoLabels, are both 1710. */
inline constexpr ViewNumber kViewInfoPanel = 1710;
inline constexpr ViewNumber kViewInfoOptions = 2360;

inline constexpr MenuNumber kMenuInfoUnits = 80;
inline constexpr MenuNumber kMenuFirstReadout = 81;
inline constexpr MenuNumber kMenuSecondReadout = 82;
/* Menus 26700 through 26702 repeat the numbers of the first three icons below, which is no clash
   between two kinds. */
inline constexpr MenuNumber kMenuInfoPanel = 26700;
inline constexpr MenuNumber kMenuReadoutSpaces = 26701;
inline constexpr MenuNumber kMenuStatusBox = 26702;

inline constexpr IconNumber kIconInfoColor = 26700;
inline constexpr IconNumber kIconInfoPosition = 26701;
inline constexpr IconNumber kIconInfoAnchor = 26702;
inline constexpr IconNumber kIconInfoOffset = 26703;
inline constexpr IconNumber kIconInfoAngle = 26704;
inline constexpr IconNumber kIconInfoSize = 26705;

/* The items in use are 1 through 13, 18 through 20, 24, 29 through 31, and 34. Because of the
   gaps, a label cannot be found by counting on from the one declared before it: hue is 18, though
   blue is 13. */
inline constexpr ListNumber kListInfoLabels = 1710;
inline constexpr ListItem kTextInfoX = {kListInfoLabels, 1};
inline constexpr ListItem kTextInfoY = {kListInfoLabels, 2};
inline constexpr ListItem kTextInfoAcross = {kListInfoLabels, 3};
inline constexpr ListItem kTextInfoDown = {kListInfoLabels, 4};
inline constexpr ListItem kTextInfoAngle = {kListInfoLabels, 5};
inline constexpr ListItem kTextInfoDistance = {kListInfoLabels, 6};
inline constexpr ListItem kTextInfoWidth = {kListInfoLabels, 7};
inline constexpr ListItem kTextInfoHeight = {kListInfoLabels, 8};
inline constexpr ListItem kTextInfoAnchorX = {kListInfoLabels, 9};
inline constexpr ListItem kTextInfoAnchorY = {kListInfoLabels, 10};
inline constexpr ListItem kTextInfoRed = {kListInfoLabels, 11};
inline constexpr ListItem kTextInfoGreen = {kListInfoLabels, 12};
inline constexpr ListItem kTextInfoBlue = {kListInfoLabels, 13};
inline constexpr ListItem kTextInfoHue = {kListInfoLabels, 18};
inline constexpr ListItem kTextInfoSaturation = {kListInfoLabels, 19};
inline constexpr ListItem kTextInfoBrightness = {kListInfoLabels, 20};
inline constexpr ListItem kTextInfoGray = {kListInfoLabels, 24};
inline constexpr ListItem kTextInfoPercent = {kListInfoLabels, 29};
inline constexpr ListItem kTextInfoBecomes = {kListInfoLabels, 30};
inline constexpr ListItem kTextInfoDegree = {kListInfoLabels, 31};
inline constexpr ListItem kTextInfoOpacity = {kListInfoLabels, 34};

/* The list is used in groups with gaps between them: 1 through 4 for measures, 7 through 16 for
   modes, then 20 and 26 through 30. */
inline constexpr ListNumber kListStatusTexts = 1014;
inline constexpr ListItem kTextStatusChannels = {kListStatusTexts, 1};
inline constexpr ListItem kTextStatusWidth = {kListStatusTexts, 2};
inline constexpr ListItem kTextStatusHeight = {kListStatusTexts, 3};
inline constexpr ListItem kTextStatusResolution = {kListStatusTexts, 4};
/* Ten mode names are consecutive, from bitmap at 7 to Lab at 16. Inserting a name among them would
   move the ones after it. */
inline constexpr ListItem kTextStatusModeBitmap = {kListStatusTexts, 7};
inline constexpr ListItem kTextStatusModeGreyscale = {kListStatusTexts, 8};
inline constexpr ListItem kTextStatusModeIndexed = {kListStatusTexts, 9};
inline constexpr ListItem kTextStatusModeRGB = {kListStatusTexts, 10};
inline constexpr ListItem kTextStatusModeCMYK = {kListStatusTexts, 11};
inline constexpr ListItem kTextStatusModeHSL = {kListStatusTexts, 12};
inline constexpr ListItem kTextStatusModeHSB = {kListStatusTexts, 13};
inline constexpr ListItem kTextStatusModeMultichannel = {kListStatusTexts, 14};
inline constexpr ListItem kTextStatusModeDuotone = {kListStatusTexts, 15};
inline constexpr ListItem kTextStatusModeLab = {kListStatusTexts, 16};
inline constexpr ListItem kTextStatusBothUnits = {kListStatusTexts, 20};
inline constexpr ListItem kTextStatusLayeredSize = {kListStatusTexts, 26};
inline constexpr ListItem kTextStatusDocumentSize = {kListStatusTexts, 27};
inline constexpr ListItem kTextStatusMemory = {kListStatusTexts, 28};
inline constexpr ListItem kTextStatusEfficiency = {kListStatusTexts, 29};
inline constexpr ListItem kTextStatusEfficiencyWithDisk = {kListStatusTexts, 30};
