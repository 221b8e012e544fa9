#pragma once

#include "platform/look.h"

// So many percent of the way from one colour of the look to another.
constexpr platform::look::Color Shade(platform::look::Color from, platform::look::Color to,
                                      unsigned percent) {
  const auto channel = [=](int shift) {
    return ((from >> shift & 0xff) * (100 - percent) + (to >> shift & 0xff) * percent) / 100 << shift;
  };
  return channel(16) | channel(8) | channel(0);
}

// Under the pointer, and while the button is down.
inline constexpr platform::look::Color kHoveredGround =
    Shade(platform::look::kPanel, platform::look::kTint, 55);
inline constexpr platform::look::Color kPressedGround =
    Shade(platform::look::kTint, platform::look::kAccent, 12);
inline constexpr platform::look::Color kHoveredAccent =
    Shade(platform::look::kAccent, platform::look::kText, 12);
inline constexpr platform::look::Color kPressedAccent =
    Shade(platform::look::kAccent, platform::look::kText, 28);
