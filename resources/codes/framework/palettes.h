/*
 * Numbers for the palettes and their panels: titles, tooltips or menu texts from one list,
 * thumbnail pictures, icons for the palette frame and its rows, and the angle events. Each group
 * is numbered in its own series, so the view and the smallest thumbnail can both be 2770.
 */
#pragma once

#include "codes/types.h"

inline constexpr ListNumber kListPalettes = 2670;
/* The positions are not continuous: 1, 7, 8 and 10 are not named here, so an index cannot be
   worked out by counting the lines. */
inline constexpr ListItem kTextChannelsPanel = {kListPalettes, 2};
inline constexpr ListItem kTextCommandsPanel = {kListPalettes, 3};
inline constexpr ListItem kTextInfoPanel = {kListPalettes, 4};
inline constexpr ListItem kTextLayersPanel = {kListPalettes, 5};
inline constexpr ListItem kTextToolOptionsPanel = {kListPalettes, 6};
inline constexpr ListItem kTextScratchPanel = {kListPalettes, 9};
inline constexpr ListItem kTextSelectionPanel = {kListPalettes, 11};
inline constexpr ListItem kTextShowPanel = {kListPalettes, 12};
inline constexpr ListItem kTextHidePanel = {kListPalettes, 13};
/* Positions 14 to 18 cover closing, collapsing, expanding, fitting and the menu, in the same order
   as the icons 26000 to 26004 below. Keep both orders alike, so that text 14 + n still belongs to
   icon 26000 + n. */
inline constexpr ListItem kTextClosePalette = {kListPalettes, 14};
inline constexpr ListItem kTextCollapsePalette = {kListPalettes, 15};
inline constexpr ListItem kTextExpandPalette = {kListPalettes, 16};
inline constexpr ListItem kTextFitPalette = {kListPalettes, 17};
inline constexpr ListItem kTextPaletteMenu = {kListPalettes, 18};
inline constexpr ListItem kTextPaletteOptions = {kListPalettes, 19};

inline constexpr ViewNumber kViewPaletteOptions = 2770;
/* Small, medium and large are consecutive, so the number rises with the size. */
inline constexpr PictureNumber kPictureSmallThumbnail = 2770;
inline constexpr PictureNumber kPictureMediumThumbnail = 2771;
inline constexpr PictureNumber kPictureLargeThumbnail = 2772;

inline constexpr IconNumber kIconPaletteClose = 26000;
inline constexpr IconNumber kIconPaletteCollapse = 26001;
inline constexpr IconNumber kIconPaletteExpand = 26002;
inline constexpr IconNumber kIconPaletteFit = 26003;
inline constexpr IconNumber kIconPaletteMenu = 26004;
/* A row has separate icons for shown and hidden, so a change of state means a change of icon
   number. */
inline constexpr IconNumber kIconRowShown = 26005;
inline constexpr IconNumber kIconRowHidden = 26006;
inline constexpr IconNumber kIconNewRow = 26007;
inline constexpr IconNumber kIconDeleteRow = 26008;

/* The two angle events sit in gaps of the series in controls.h, where 1004 and 1005 are already
   taken. */
inline constexpr EventNumber kEventAngleChanged = 1003;
inline constexpr EventNumber kEventAngleReleased = 1006;
