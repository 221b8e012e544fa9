#pragma once

#include <array>
#include <cstdint>

#include "graphics/colors/color.h"

// CIE L*a*b* under D50: lightness from 0 to 100, the others from -128 to 127.
struct LabColor {
  double lightness = 0;
  double a = 0;
  double b = 0;
};

LabColor ConvertRGBToLab(RGB16Color color);
// What sRGB cannot show is clipped.
RGB16Color ConvertLabToRGB(LabColor color);

// Its two steps. Light is linear red, green and blue, from 0 to 1 for what sRGB can show.
std::array<double, 3> ConvertLabToLight(LabColor color);
uint16_t ComponentOfLight(double light);
