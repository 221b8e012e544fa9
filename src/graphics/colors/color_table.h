#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "codes/types.h"
#include "graphics/colors/color.h"

// What the indexes of a 1-bit or 8-bit pixel map stand for.
using ColorTableRecord = std::vector<RGB16Color>;

enum class RampChannel { kGray = -1, kRed, kGreen, kBlue };
enum class RampOrder { kDarkFirst, kLightFirst };

// 2 to 256 even steps between black and the channel at full strength.
ColorTableRecord MakeRampTable(int count, RampChannel channel = RampChannel::kGray,
                               RampOrder order = RampOrder::kDarkFirst);
// 2 to 6 levels of each component, red changing fastest.
ColorTableRecord MakeRGBCubeTable(int levels);
// 2 to 6 levels, blue changing fastest; then 18 greys if there are 6 levels, and a pale skin tone.
ColorTableRecord NewColorCubeTable(int levels);
// The first `count` colours of 256 reds, 256 greens and 256 blues.
ColorTableRecord ColorTableFromRGBArrays(std::span<const uint8_t, 768> planes, int count = 256);
// From the resources; a number that they lack gives the cube of 6 levels.
ColorTableRecord GetColorTableById(ColorTableNumber number);

// The first of the entries whose 8-bit components differ least in sum. The table must not be empty.
size_t NearestTableColor(RGB16Color color, std::span<const RGB16Color> table);
