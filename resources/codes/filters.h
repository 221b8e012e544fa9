/*
 * Numbers the filters twice, once as menu items and once as commands in their own right, and adds
 * their menus and panel texts. The two sets differ in order and in content, so going from an item
 * to its filter takes an explicit pairing and not arithmetic. Some filters have no item here, such
 * as kCmdWatercolorFilter.
 */
#pragma once

#include "codes/types.h"

// The items of the Quality and Effects menus.
inline constexpr CommandNumber kCmdDustItem = 10036;
inline constexpr CommandNumber kCmdSharpenItem = 10037;
// Sixteen items run from here, 10061, through 10076; dust and sharpen stand apart at 10036 and
// 10037.
inline constexpr CommandNumber kCmdAddGrainItem = 10061;
inline constexpr CommandNumber kCmdPencilSketchItem = 10062;
inline constexpr CommandNumber kCmdOilPaintItem = 10063;
inline constexpr CommandNumber kCmdFindEdgesItem = 10064;
inline constexpr CommandNumber kCmdEmbossItem = 10065;
// The one item without a partner among the filters below; the Posterize command is kCmdPosterize,
// 1704, in adjustments.h.
inline constexpr CommandNumber kCmdPosterizeItem = 10066;
inline constexpr CommandNumber kCmdTwirlItem = 10067;
inline constexpr CommandNumber kCmdBulgeItem = 10068;
inline constexpr CommandNumber kCmdRippleItem = 10069;
// Mosaic comes before frosted glass here but after it among the filters. Adding the 18738 that
// takes ripple from 10069 to 28807 would turn mosaic, 10070, into 28808, which is frosted glass.
inline constexpr CommandNumber kCmdMosaicItem = 10070;
inline constexpr CommandNumber kCmdFrostedGlassItem = 10071;
inline constexpr CommandNumber kCmdNewsprintItem = 10072;
// The four blur items do keep one distance to their filters, 18728: 10073 + 18728 = 28801. It
// holds for this group alone.
inline constexpr CommandNumber kCmdBlurItem = 10073;
inline constexpr CommandNumber kCmdMotionBlurItem = 10074;
inline constexpr CommandNumber kCmdZoomBurstItem = 10075;
inline constexpr CommandNumber kCmdSpinBlurItem = 10076;

// The filters themselves.
inline constexpr CommandNumber kCmdSoftenFilter = 28800;
// The filters fill 28800 through 28826 without a gap, so a new one takes 28827.
inline constexpr CommandNumber kCmdBlurFilter = 28801;
inline constexpr CommandNumber kCmdMotionBlurFilter = 28802;
inline constexpr CommandNumber kCmdZoomBurstFilter = 28803;
inline constexpr CommandNumber kCmdSpinBlurFilter = 28804;
inline constexpr CommandNumber kCmdTwirlFilter = 28805;
inline constexpr CommandNumber kCmdBulgeFilter = 28806;
inline constexpr CommandNumber kCmdRippleFilter = 28807;
inline constexpr CommandNumber kCmdFrostedGlassFilter = 28808;
inline constexpr CommandNumber kCmdMosaicFilter = 28809;
inline constexpr CommandNumber kCmdNewsprintFilter = 28810;
inline constexpr CommandNumber kCmdPencilSketchFilter = 28811;
inline constexpr CommandNumber kCmdOilPaintFilter = 28812;
inline constexpr CommandNumber kCmdWatercolorFilter = 28813;
inline constexpr CommandNumber kCmdCanvasFilter = 28814;
inline constexpr CommandNumber kCmdGlowFilter = 28815;
// Emboss precedes find edges here, the reverse of the items, where find edges is 10064 and emboss
// 10065.
inline constexpr CommandNumber kCmdEmbossFilter = 28816;
inline constexpr CommandNumber kCmdFindEdgesFilter = 28817;
inline constexpr CommandNumber kCmdContourLinesFilter = 28818;
inline constexpr CommandNumber kCmdAddGrainFilter = 28819;
inline constexpr CommandNumber kCmdVignetteFilter = 28820;
inline constexpr CommandNumber kCmdSharpenFilter = 28821;
inline constexpr CommandNumber kCmdCrispEdgesFilter = 28822;
inline constexpr CommandNumber kCmdDustFilter = 28823;
inline constexpr CommandNumber kCmdReduceNoiseFilter = 28824;
inline constexpr CommandNumber kCmdLightAndShadeFilter = 28825;
inline constexpr CommandNumber kCmdRemoveRedEyeFilter = 28826;

// As commands, 28800 and 28801 are the soften and blur filters; as menus they are these two.
inline constexpr MenuNumber kMenuRippleKinds = 28800;
inline constexpr MenuNumber kMenuNewsprintInks = 28801;

// All panel labels and messages are in this one list, items 1 through 27 in a row. Labels such as
// amount, size and angle are worded for no particular filter, so changing one may affect several
// panels.
inline constexpr ListNumber kListFilterTexts = 28800;
inline constexpr ListItem kTextFilterHelp = {kListFilterTexts, 1};
inline constexpr ListItem kTextAmountLabel = {kListFilterTexts, 2};
inline constexpr ListItem kTextSizeLabel = {kListFilterTexts, 3};
inline constexpr ListItem kTextLengthLabel = {kListFilterTexts, 4};
inline constexpr ListItem kTextAngleLabel = {kListFilterTexts, 5};
inline constexpr ListItem kTextKindLabel = {kListFilterTexts, 6};
inline constexpr ListItem kTextHeightLabel = {kListFilterTexts, 7};
inline constexpr ListItem kTextInkLabel = {kListFilterTexts, 8};
inline constexpr ListItem kTextDotLabel = {kListFilterTexts, 9};
inline constexpr ListItem kTextLineLabel = {kListFilterTexts, 10};
inline constexpr ListItem kTextShadingLabel = {kListFilterTexts, 11};
inline constexpr ListItem kTextBrushLabel = {kListFilterTexts, 12};
inline constexpr ListItem kTextReliefLabel = {kListFilterTexts, 13};
inline constexpr ListItem kTextEdgesLabel = {kListFilterTexts, 14};
inline constexpr ListItem kTextThreadLabel = {kListFilterTexts, 15};
inline constexpr ListItem kTextDepthLabel = {kListFilterTexts, 16};
inline constexpr ListItem kTextLevelsLabel = {kListFilterTexts, 17};
inline constexpr ListItem kTextSmoothnessLabel = {kListFilterTexts, 18};
inline constexpr ListItem kTextThresholdLabel = {kListFilterTexts, 19};
inline constexpr ListItem kTextGrainLabel = {kListFilterTexts, 20};
inline constexpr ListItem kTextColorSpecksLabel = {kListFilterTexts, 21};
inline constexpr ListItem kTextShadowsLabel = {kListFilterTexts, 22};
inline constexpr ListItem kTextHighlightsLabel = {kListFilterTexts, 23};
inline constexpr ListItem kTextSensitivityLabel = {kListFilterTexts, 24};
inline constexpr ListItem kTextDarknessLabel = {kListFilterTexts, 25};
// The last two items are whole messages about red eye, a hint and a notice that none was found,
// not labels for a setting.
inline constexpr ListItem kTextRedEyeHint = {kListFilterTexts, 26};
inline constexpr ListItem kTextNoRedEye = {kListFilterTexts, 27};
