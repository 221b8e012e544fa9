#pragma once

#include <string>
#include <string_view>

#include "codes/framework.h"

// The state of commands, which their menu items show; one without an item can be enabled too. These are meant
// for DoSetupMenus: each set-up starts with all greyed and unchecked. Features use a CommandTable instead.

void EnableCommand(CommandNumber command, bool enabled = true);
// With the alert that a button shows which is pressed all the same.
void GreyCommand(CommandNumber command, AlertNumber why);
void SetCommandState(CommandNumber command, bool enabled, bool checked);
// The item keeps its shortcut.
void SetCommandText(CommandNumber command, std::string_view text);
void SetCommandText(CommandNumber command, ListItem text);

bool IsCommandEnabled(CommandNumber command);
bool IsCommandChecked(CommandNumber command);
// 0 when it is enabled, or greyed without a reason.
AlertNumber WhyCommandIsGreyed(CommandNumber command);
// As it stands in the menu, with "&" and "..."; empty without an item.
std::string GetCommandItemText(CommandNumber command);

// The bare words of an item's text: without "...", mnemonic marks and shortcut.
std::string StripMenuItemText(std::string_view text);
// Doubles every "&", so that a name shows in a menu as it is.
std::string EscapeMenuItemText(std::string_view text);

// What is possible has changed: the menus are set up again before the user can reach them.
void InvalidateMenuState();
