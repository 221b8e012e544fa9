#pragma once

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
