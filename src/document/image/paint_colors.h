#pragma once

#include <functional>
#include <optional>
#include <string>

#include "core/signal.h"
#include "graphics/colors/color_spec.h"

class Features;

enum class PaintColor { kForeground, kBackground };

struct ColorPair {
  ColorSpec foreground;
  ColorSpec background = ColorSpec::FromRGB8(255, 255, 255);

  const ColorSpec& operator[](PaintColor which) const {
    return which == PaintColor::kForeground ? foreground : background;
  }

  friend bool operator==(const ColorPair&, const ColorPair&) = default;
};

// The two colours that all tools paint with. While only masks and alpha channels are edited, a pair of greys
// stands in for them, so that the colours are still there afterwards.
class TPaintColors {
public:
  const ColorPair& Current() const { return usesGreys_ ? greys_ : colors_; }
  // Also while the greys stand in.
  const ColorPair& Direct() const { return colors_; }

  void SetPaintColors(const ColorPair& colors);
  void SetPaintColor(PaintColor which, const ColorSpec& color);
  void SetEditsExtraChannel(bool editsExtraChannel);

  Signal<> changed;

private:
  friend class TPaintColorsSection;

  ColorPair colors_;
  ColorPair greys_;
  bool usesGreys_ = false;
};

TPaintColors& PaintColors();
inline ColorSpec GetPaintColor(PaintColor which) {
  return PaintColors().Current()[which];
}

void InstallPaintColors(Features& features);

// Both answer nothing when the user cancels.
std::optional<ColorSpec> PickColor(const std::string& prompt, const ColorSpec& initial);
std::optional<ColorSpec> PickSystemColor(const ColorSpec& initial);

// One of the features' shared objects.
struct ColorPickerHooks {
  // What PickColor shows.
  std::function<std::optional<ColorSpec>(const std::string& prompt, const ColorSpec& initial)> pickColor =
      [](const std::string&, const ColorSpec& initial) { return PickSystemColor(initial); };
};
