#pragma once

#include <array>
#include <string>
#include <string_view>

// What ^0 to ^3 in a text stand for.
using ParamText = std::array<std::string, 4>;

// One pass: a marker inside a parameter is just text.
std::string ExpandParamText(std::string_view text, const ParamText& params);
