#pragma once

#include <string>

#include "codes/types.h"

// A menu path names a command by the words of its item, "Turn Right", and where those are not enough with the
// titles of its menus before them, "Edit:Preferences:Units". It outlasts a change of numbers.

// Empty for a command that is not in the menu bar.
std::string MenuPathOfCommand(CommandNumber command);
// Case does not matter, and an item that the path only begins with will do. Else kCmdNotFound.
CommandNumber CommandOfMenuPath(const std::string& path);

// The bare words of a menu's title or item.
std::string CleanMenuText(const std::string& text);
