#pragma once

#include <string_view>
#include <vector>

#include "commands/preview/filter.h"

class Features;

std::vector<const Filter*> AllFilters();
// By the name in its menu, and by its own command. Null when there is none.
const Filter* FindFilter(std::string_view name);
const Filter* FilterForCommand(CommandNumber command);

void InstallFilterList(Features& features);
