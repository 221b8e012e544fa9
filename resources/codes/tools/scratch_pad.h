/*
 * Gives the numbers by which code names the scratch pad's commands, panel, menu and texts. All are
 * compile-time constants, and the two operation texts are places in the shared list
 * kListOperations.
 */
#pragma once

#include "codes/framework.h"

inline constexpr CommandNumber kCmdCopyScratch = 1113;
inline constexpr CommandNumber kCmdPasteScratch = 1114;
inline constexpr CommandNumber kCmdClearScratch = 1115;
inline constexpr CommandNumber kCmdScratchSpectrum = 1116;
inline constexpr CommandNumber kCmdLoadScratch = 1117;
inline constexpr CommandNumber kCmdSaveScratch = 1118;
inline constexpr CommandNumber kCmdLockScratch = 1131;
/* 28290 is also the number of a menu and of a string below, so a search for the bare number finds
   three different things. */
inline constexpr CommandNumber kCmdShowScratchPad = 28290;

inline constexpr ViewNumber kViewScratchPanel = 2590;
inline constexpr MenuNumber kMenuScratchPanel = 28290;
inline constexpr StringNumber kStringMagnifiedScratch = 28290;

inline constexpr ListItem kTextLoadingScratch = {kListOperations, 94};
inline constexpr ListItem kTextSavingScratch = {kListOperations, 95};
