/*
 * Numbers for the layers panel: its commands, view, menu, an alert and the texts for rows and
 * cells. The row of a floating selection takes its text from the common list; the others come from
 * a list of their own, numbered from 1.
 */
#pragma once

#include "codes/foundation.h"

inline constexpr CommandNumber kCmdShowLayers = 1098;
inline constexpr CommandNumber kCmdLayersPaletteOptions = 1132;

inline constexpr ViewNumber kViewLayersPanel = 2490;
inline constexpr MenuNumber kMenuLayersPanel = 41;
inline constexpr AlertNumber kAlertNotDuringActivity = 10016;

inline constexpr ListItem kTextFloatingRow = {kListCommon, 106};
inline constexpr ListNumber kListLayerPalettes = 28100;
/* A row has three texts, for its eye, its picture and its mask, at positions 1 to 3; the cells for
   new and delete follow. */
inline constexpr ListItem kTextEyeOfRow = {kListLayerPalettes, 1};
inline constexpr ListItem kTextPictureOfRow = {kListLayerPalettes, 2};
inline constexpr ListItem kTextMaskOfRow = {kListLayerPalettes, 3};
inline constexpr ListItem kTextNewLayerCell = {kListLayerPalettes, 4};
inline constexpr ListItem kTextDeleteLayerCell = {kListLayerPalettes, 5};
