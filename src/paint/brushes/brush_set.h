#pragma once

#include <array>

// A round brush. The diameter counts the image's pixels.
struct Brush {
  int diameter;
  bool isSoft;
};

// Tools store their brush as its place in here.
inline constexpr std::array<Brush, 16> kBrushes = {{
    {1, false},
    {4, false},
    {12, false},
    {32, false},
    {80, false},
    {200, false},
    {8, true},
    {20, true},
    {48, true},
    {72, true},
    {110, true},
    {160, true},
    {240, true},
    {340, true},
    {480, true},
    {700, true},
}};
