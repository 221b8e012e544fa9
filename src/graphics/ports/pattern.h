#pragma once

#include <array>
#include <cstdint>

#include "codes/foundation/resources.h"
#include "codes/types.h"
#include "core/geometry.h"

// 8 x 8 logical pixels, the top bit of each row leftmost. A 0 stands for the foreground colour, a 1 for the
// background colour. It repeats from the top left of a port's pixels, wherever the origin is.
struct Pattern {
  std::array<uint8_t, 8> rows{};

  constexpr bool IsBackgroundAt(LongPoint point) const { return rows[point.v & 7] & (0x80 >> (point.h & 7)); }

  friend constexpr bool operator==(const Pattern&, const Pattern&) = default;
};

inline constexpr Pattern kForegroundPattern{};
inline constexpr Pattern kBackgroundPattern{{0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}};
inline constexpr Pattern kDarkGrayPattern{{0xA2, 0x2A, 0xA2, 0x2A, 0xA2, 0x2A, 0xA2, 0x2A}};
inline constexpr Pattern kLightGrayPattern{{0xDD, 0x77, 0xDD, 0x77, 0xDD, 0x77, 0xDD, 0x77}};
inline constexpr Pattern kGrayPattern{{0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55}};

// Patterns count from 1. Fails with kErrResourceNotFound.
Pattern GetIndexedPattern(PatternNumber list, int index);
