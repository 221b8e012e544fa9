#pragma once

#include <string_view>

// One balanced PostScript procedure of numbers and of operators that only compute.
bool IsHarmlessProcedure(std::string_view text);
