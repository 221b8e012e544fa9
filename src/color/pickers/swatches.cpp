/*
 * Builds the starting swatches and passes the list through a field exchange, its length first and
 * then the components of each colour.
 */
#include "color/pickers/swatches.h"

#include "foundation/preferences/field_exchange.h"

namespace {

constexpr int kGreySwatches = 16;
constexpr int kSwatchHues = 12;

struct SwatchTone {
  uint16_t saturation;
  uint16_t value;
};

constexpr SwatchTone kSwatchTones[] = {
    {0x5555, 0xFFFF}, {0xFFFF, 0xFFFF}, {0xCCCC, 0xBBBB}, {0xFFFF, 0x6666}};

}  // namespace

std::vector<RGB8> Swatches::Standard() {
  std::vector<RGB8> colors;
  for (int index = 0; index < kGreySwatches; ++index) {
    // Steps of 17: 255, 238, 221 and so on down to 0.
    const auto level = uint8_t(255 - index * 255 / (kGreySwatches - 1));
    colors.push_back({level, level, level});
  }
  for (int hue = 0; hue < kSwatchHues; ++hue) {
    for (const auto [saturation, value] : kSwatchTones) {
      ColorSpec color;
      color.SetHSB16({uint16_t(hue * 0xFFFF / kSwatchHues), saturation, value});
      colors.push_back(color.GetRGB8());
    }
  }
  return colors;
}

void Swatches::Exchange(FieldExchange& fields) {
  size_t count = colors.size();
  fields.Short(count, 0, kMost);
  // If the exchange has changed the count, the room must be there before the components are
  // exchanged; with the same count this does nothing.
  colors.resize(count);
  for (RGB8& color : colors) {
    for (uint8_t& component : color) fields.Short(component, 0, 255);
  }
}
