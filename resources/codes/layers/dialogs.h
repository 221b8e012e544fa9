/*
 * Numbers for the layer dialogs: blending a floating selection, making a layer and changing its
 * options. The blend dialog has two views, with and without tones, so code that opens it must
 * choose one. Menus and texts both start at 27900 but count separately.
 */
#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdBlendFloating = 1020;
inline constexpr CommandNumber kCmdLayerOptions = 1102;

inline constexpr ViewNumber kViewBlendFloating = 1630;
inline constexpr ViewNumber kViewBlendFloatingWithoutTones = 1631;
/* New, make and options are three views with consecutive numbers, 2500 to 2502. The first two go
   with texts 1 and 2 below. */
inline constexpr ViewNumber kViewNewLayer = 2500;
inline constexpr ViewNumber kViewMakeLayer = 2501;
inline constexpr ViewNumber kViewLayerOptions = 2502;

/* Layers and floating selections have separate blending menus, so a position in one must not be
   used with the other. */
inline constexpr MenuNumber kMenuLayerBlending = 27900;
inline constexpr MenuNumber kMenuFloatingBlending = 27901;
inline constexpr MenuNumber kMenuFilledByDialog = 27902;

inline constexpr ListNumber kListLayerDialogs = 27900;
inline constexpr ListItem kTextNewLayerItem = {kListLayerDialogs, 1};
inline constexpr ListItem kTextMakeLayerItem = {kListLayerDialogs, 2};
inline constexpr ListItem kTextAsBackground = {kListLayerDialogs, 3};
inline constexpr ListItem kTextBrightnessBand = {kListLayerDialogs, 4};
