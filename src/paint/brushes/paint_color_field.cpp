#include "paint/brushes/paint_color_field.h"

#include "codes/paint.h"
#include "document/image/paint_colors.h"
#include "foundation/resources/resources.h"
#include "framework/dialogs/form.h"

namespace {

RGB16Color ShownPaintColor() {
  return GetPaintColor(PaintColor::kForeground).GetScreenRGB();
}

// The colour does not go through the patch, which would make an RGB colour of any other.
std::optional<RGB16Color> PickPaintColor(RGB16Color) {
  const auto color =
      PickColor(GetIndexedString(kTextPaintColorPrompt), GetPaintColor(PaintColor::kForeground));
  if (!color) return std::nullopt;
  PaintColors().SetPaintColor(PaintColor::kForeground, *color);
  return ShownPaintColor();
}

}  // namespace

FormField& BindPaintColor(Form& form) {
  return form.Color("Btn1"_code, {ShownPaintColor, [](RGB16Color) {}}, PickPaintColor);
}
