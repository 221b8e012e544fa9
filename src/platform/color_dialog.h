#pragma once

#include <cstdint>
#include <optional>

namespace platform {

// Runs the loop under the toolkit's colour dialog, which keeps input from all other windows and remembers
// its custom colours from one call to the next. Colours are 0xRRGGBB; nothing means Cancel or Quit.
std::optional<uint32_t> ChooseColor(uint32_t initial);

}  // namespace platform
