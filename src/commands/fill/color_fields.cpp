/*
 * Lets a dialog keep a colour that may not be set yet, with the foreground colour standing in. The
 * stored form, the picker and the form field all build on the same ColorSpec.
 */
#include "commands/fill/color_fields.h"

#include "codes/commands/fill.h"
#include "foundation/preferences/field_exchange.h"
#include "foundation/resources/resources.h"
#include "framework/dialogs/form.h"

namespace {

struct StoredColor {
  std::optional<ColorSpec>& color;

  void Read(TByteReader& reader) {
    // The colour is created before it is read, so a failure half way must clear it again.
    if (Protect([&] { color.emplace().ReadFrom(reader); })) color.reset();
  }
  // With no colour set, the foreground colour of that moment is written, and the next reading
  // finds it as the dialog's own.
  void Write(TByteWriter& writer) const { OrForeground(color).WriteTo(writer); }
};

ColorSpec SpecOf(RGB16Color rgb) {
  ColorSpec color;
  color.SetRGB16(rgb);
  return color;
}

}  // namespace

ColorSpec OrForeground(const std::optional<ColorSpec>& color) {
  return color.value_or(GetPaintColor(PaintColor::kForeground));
}

void ExchangeColor(FieldExchange& fields, std::optional<ColorSpec>& color) {
  StoredColor stored{color};
  fields.Record(stored);
}

std::optional<ColorSpec> AskForColor(PaintColor which, const ColorSpec& initial) {
  return PickColor(
      GetIndexedString(which == PaintColor::kForeground ? kTextPickForeground : kTextPickBackground),
      initial);
}

FormField& BindColor(Form& form, FourCharCode item, ColorSpec& color) {
  // The field deals in screen RGB and holds the colour by reference, so the colour must outlive
  // the form. A picker closed without a choice changes nothing.
  return form.Color(
      item, {color, [&] { return color.GetScreenRGB(); }, [&](RGB16Color rgb) { color = SpecOf(rgb); }},
      [&](RGB16Color) -> std::optional<RGB16Color> {
        const std::optional<ColorSpec> picked = AskForColor(PaintColor::kForeground, color);
        return picked ? std::optional(picked->GetScreenRGB()) : std::nullopt;
      });
}
