/*
 * Numbers for working with channels: commands, dialogs, the channels panel and its texts. Commands
 * come from two ranges, 1021 to 1138 and 5039 to 5062, and are listed by subject and not by value.
 * Matte channels, quick mask, layer masks, and splitting and merging have their numbers here too.
 */
#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdShowChannels = 1021;
inline constexpr CommandNumber kCmdNewChannel = 1022;
inline constexpr CommandNumber kCmdDeleteChannel = 1023;
/* Not the same as kCmdSetChannelOptions, 5039. The two are separate commands, and code that
   compares command numbers must pick the right one. */
inline constexpr CommandNumber kCmdChannelOptions = 1024;
inline constexpr CommandNumber kCmdChooseMatteChannel = 1061;
inline constexpr CommandNumber kCmdSplitChannels = 1062;
inline constexpr CommandNumber kCmdMergeChannels = 1063;
inline constexpr CommandNumber kCmdDuplicateChannel = 1136;
/* Copying and duplicating a channel have different numbers, 5062 and 1136, and must not be mixed
   up. */
inline constexpr CommandNumber kCmdCopyChannel = 5062;
inline constexpr CommandNumber kCmdChannelsPaletteOptions = 1138;
inline constexpr CommandNumber kCmdSetChannelOptions = 5039;
inline constexpr CommandNumber kCmdSetQuickMaskOptions = 5040;
/* Between this command and the next lies 5052, which is the sponge stroke in paint.h. The 5000
   range is shared with the paint strokes. */
inline constexpr CommandNumber kCmdMoveChannel = 5051;
inline constexpr CommandNumber kCmdSetLayerMaskOptions = 5060;

inline constexpr ViewNumber kViewChannelOptions = 1290;
inline constexpr ViewNumber kViewChannelsPanel = 1310;
inline constexpr ViewNumber kViewMatteChannel = 1900;
/* Merging has a view for the mode, then one each for three, four and a single channel. The numbers
   go up in tens but pass over 1940, so a view cannot be derived from the channel count. */
inline constexpr ViewNumber kViewMergeMode = 1910;
inline constexpr ViewNumber kViewMergeThree = 1920;
inline constexpr ViewNumber kViewMergeFour = 1930;
inline constexpr ViewNumber kViewMergeOne = 1950;
inline constexpr ViewNumber kViewQuickMaskOptions = 2320;
inline constexpr ViewNumber kViewDuplicateChannel = 2750;
inline constexpr ViewNumber kViewLayerMaskOptions = 2810;

/* A low number in the same series as the main menus in menus.h, whose highest is 30. */
inline constexpr MenuNumber kMenuChannelsPanel = 37;
/* The menu, the first icon and the text list all use 28000. Each is looked up as its own kind. */
inline constexpr MenuNumber kMenuMergeModes = 28000;
inline constexpr IconNumber kIconMatteChannel = 28000;
inline constexpr IconNumber kIconKeepSelection = 28001;

inline constexpr ListNumber kListChannelTexts = 28000;
/* The first three texts go with the three option views 1290, 2320 and 2810, in that order. */
inline constexpr ListItem kTextChannelOptionsItem = {kListChannelTexts, 1};
inline constexpr ListItem kTextQuickMaskOptionsItem = {kListChannelTexts, 2};
inline constexpr ListItem kTextLayerMaskOptionsItem = {kListChannelTexts, 3};
inline constexpr ListItem kTextNoMatteChannel = {kListChannelTexts, 4};
inline constexpr ListItem kTextChannelNumber = {kListChannelTexts, 5};
inline constexpr ListItem kTextNewChannelCell = {kListChannelTexts, 6};
inline constexpr ListItem kTextDeleteChannelCell = {kListChannelTexts, 7};
inline constexpr ListItem kTextKeepSelectionCell = {kListChannelTexts, 8};
