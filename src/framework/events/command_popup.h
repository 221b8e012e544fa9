#pragma once

#include <string>
#include <vector>

#include "codes/types.h"
#include "core/geometry.h"

// Opens a menu of commands at `anchor` on the screen, in their present state, and sends the one that is
// chosen. `remarks` stand above them, only to be read.
void PopUpCommands(MenuNumber number, const LongRect& anchor, const std::vector<std::string>& remarks = {});
