#pragma once

// What the resource compiler and the guided pages must agree on. README.md has the layouts.

#include <cstdint>

#include "core/four_char_code.h"

inline constexpr FourCharCode kPageResource = "PAGE"_code;
inline constexpr FourCharCode kActivityResource = "ACTV"_code;

enum PageButtonFlag : uint16_t {
  kPageButtonStartsActivity = 1,
  kPageButtonDefault = 2,
  kPageButtonChoice = 4,
};
