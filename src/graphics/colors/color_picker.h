#pragma once

#include <optional>

#include "graphics/colors/color.h"

// Lets the user pick a colour in the toolkit's dialog; nothing if they cancel.
std::optional<RGB16Color> ChooseSystemColor(RGB16Color initial);
