#pragma once

#include "codes/types.h"

// Whether a feature has added the command to one of the tables, be it greyed now or not.
bool IsCommandInstalled(CommandNumber number);
// Itself, unless it is an alias (CommandTable::Alias).
CommandNumber CommandMeantBy(CommandNumber number);
