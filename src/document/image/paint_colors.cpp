/*
 * Keeps the foreground and background colours in two pairs, one in colour and one in greys for an
 * extra channel, and saves both as a preference section. Both setters end in SetPaintColors, which
 * writes to the pair in use.
 */
#include "document/image/paint_colors.h"

#include <utility>

#include "foundation/preferences/preference_section.h"
#include "framework/features/features.h"
#include "graphics/colors/color_picker.h"

namespace {

// Setting a colour's own grey value back into it leaves a plain grey.
ColorSpec AsGrey(ColorSpec color) {
  color.SetGrayByte(color.GetGrayByte());
  return color;
}

}  // namespace

class TPaintColorsSection final : public TPreferenceSection {
public:
  TPaintColorsSection() : TPreferenceSection("pcol"_code, 1) {}

  void Read(TByteReader* reader) override {
    for (ColorPair* pair : {&PaintColors().colors_, &PaintColors().greys_}) {
      *pair = {};
      // Without a reader both pairs stay at their defaults, and the signal below is still sent.
      if (!reader) continue;
      pair->foreground.ReadFrom(*reader);
      pair->background.ReadFrom(*reader);
    }
    PaintColors().changed.Emit();
  }

  void Write(TByteWriter& writer) override {
    // The order must match Read: colours before greys, foreground before background.
    for (const ColorPair& pair : {PaintColors().colors_, PaintColors().greys_}) {
      pair.foreground.WriteTo(writer);
      pair.background.WriteTo(writer);
    }
  }
};

void TPaintColors::SetPaintColors(const ColorPair& colors) {
  const ColorPair before = Current();
  if (usesGreys_) {
    greys_ = {AsGrey(colors.foreground), AsGrey(colors.background)};
  } else {
    colors_ = colors;
  }
  // Compares what was stored, so a colour that turns into the same grey as before sends no signal.
  if (Current() != before) changed.Emit();
}

void TPaintColors::SetPaintColor(PaintColor which, const ColorSpec& color) {
  ColorPair colors = Current();
  (which == PaintColor::kForeground ? colors.foreground : colors.background) = color;
  SetPaintColors(colors);
}

void TPaintColors::SetEditsExtraChannel(bool editsExtraChannel) {
  // Each pair keeps its values while the other is in use.
  if (std::exchange(usesGreys_, editsExtraChannel) != editsExtraChannel) changed.Emit();
}

TPaintColors& PaintColors() {
  return GetFeatures().Shared<TPaintColors>();
}

void InstallPaintColors(Features& features) {
  features.Section<TPaintColorsSection>();
}

std::optional<ColorSpec> PickColor(const std::string& prompt, const ColorSpec& initial) {
  return GetFeatures().Shared<ColorPickerHooks>().pickColor(prompt, initial);
}

std::optional<ColorSpec> PickSystemColor(const ColorSpec& initial) {
  // An empty result means that no colour was chosen, and is passed on as such.
  const std::optional<RGB16Color> chosen = ChooseSystemColor(initial.GetScreenRGB());
  if (!chosen) return std::nullopt;
  ColorSpec color;
  color.SetRGB16(*chosen);
  return color;
}
