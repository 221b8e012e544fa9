#include "graphics/colors/color_picker.h"

#include "platform/color_dialog.h"

std::optional<RGB16Color> ChooseSystemColor(RGB16Color initial) {
  const std::optional<uint32_t> chosen = platform::ChooseColor(ToPixel(initial) & 0xFFFFFF);
  if (!chosen) return std::nullopt;
  return ToRGB16Color(*chosen);
}
