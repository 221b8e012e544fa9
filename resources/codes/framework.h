/*
 * Commands, events and the short menu bar that the application framework works with. Commands and
 * events are separate series, so command 34 and event 34 do not conflict. Within a series the
 * numbers must stay distinct across all headers, since features add their own commands and events
 * elsewhere.
 */
#pragma once

#include "codes/foundation.h"

inline constexpr CommandNumber kCmdAbout = 1;
inline constexpr CommandNumber kCmdNew = 10;
inline constexpr CommandNumber kCmdOpen = 20;
inline constexpr CommandNumber kCmdOpenAs = 21;
inline constexpr CommandNumber kCmdSave = 30;
inline constexpr CommandNumber kCmdClose = 31;
inline constexpr CommandNumber kCmdSaveAs = 32;
inline constexpr CommandNumber kCmdSaveCopy = 33;
inline constexpr CommandNumber kCmdRevert = 34;
inline constexpr CommandNumber kCmdQuit = 36;
inline constexpr CommandNumber kCmdUndo = 101;
inline constexpr CommandNumber kCmdCut = 103;
inline constexpr CommandNumber kCmdCopy = 104;
inline constexpr CommandNumber kCmdPaste = 105;
inline constexpr CommandNumber kCmdClear = 106;
inline constexpr CommandNumber kCmdPrint = 178;
/* The four window commands take consecutive numbers, 8195 to 8198. */
inline constexpr CommandNumber kCmdCascade = 8195;
inline constexpr CommandNumber kCmdTile = 8196;
inline constexpr CommandNumber kCmdArrangeIcons = 8197;
inline constexpr CommandNumber kCmdCloseAll = 8198;
inline constexpr CommandNumber kCmdToggleStatusLine = 9986;
/* Accepting and cancelling a modal view are two commands of their own, distinct from kCmdClose. */
inline constexpr CommandNumber kCmdAcceptModalView = 10491;
inline constexpr CommandNumber kCmdCancelModalView = 10492;

/* The full menu bar is the next number, 129, in menus.h. */
inline constexpr MenuBarNumber kMenuBarShort = 128;

inline constexpr EventNumber kEventBecameWindowTarget = 24;
inline constexpr EventNumber kEventResignedWindowTarget = 25;
inline constexpr EventNumber kEventWantsToBeTarget = 26;
inline constexpr EventNumber kEventResignTarget = 27;
/* In spite of its prefix this is an EventNumber and stands in the same series as the events around
   it, so no event may use 28. */
inline constexpr EventNumber kChangeClosing = 28;
/* The gap before this number is partly filled: 31 and 32 are the turn-on and turn-off events in
   controls.h. */
inline constexpr EventNumber kEventDismiss = 34;
inline constexpr EventNumber kEventShutdown = 37;
inline constexpr EventNumber kEventKeyDown = 38;
inline constexpr EventNumber kEventKeyUp = 39;
inline constexpr EventNumber kEventCommandKey = 40;
