#pragma once

#include "codes/framework.h"
#include "codes/framework/palettes.h"

inline constexpr CommandNumber kCmdNotFound = 1084;
inline constexpr CommandNumber kCmdShowCommands = 1122;
inline constexpr CommandNumber kCmdLoadCommands = 1125;
inline constexpr CommandNumber kCmdAppendCommands = 1126;
inline constexpr CommandNumber kCmdSaveCommands = 1127;
inline constexpr CommandNumber kCmdResetCommands = 1149;

inline constexpr ViewNumber kViewCommandsPanel = 2620;
inline constexpr MenuNumber kMenuCommandsPanel = 45;
inline constexpr ColorTableNumber kColorTableCommandButtons = 2620;
inline constexpr AlertNumber kAlertResetCommands = 2620;
inline constexpr AlertNumber kAlertResetFullCommands = 2621;

inline constexpr StringNumber kStringAppendCommandsTitle = 77;

inline constexpr ListNumber kListCommandButtons = 2620;
inline constexpr ListItem kTextUndoButton = {kListCommandButtons, 18};
inline constexpr ListItem kTextRedoButton = {kListCommandButtons, 19};
inline constexpr ListItem kTextFunctionKey = {kListCommandButtons, 20};
inline constexpr ListItem kTextShiftedFunctionKey = {kListCommandButtons, 21};
inline constexpr ListItem kTextLoadingCommands = {kListOperations, 96};
inline constexpr ListItem kTextSavingCommands = {kListOperations, 97};
