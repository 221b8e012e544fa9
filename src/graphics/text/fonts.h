#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "graphics/colors/color.h"
#include "graphics/ports/port_state.h"
#include "platform/font.h"

// The faces that are installed now, sorted by name. Their numbers stay the same while the program runs; only
// names may be stored in files.
std::vector<std::string> EnumerateFontFaces();
// kApplicationFont if no face has this name.
FontNumber FindFontNumber(std::string_view name);
// The face that the number is drawn in.
std::string GetFontName(FontNumber font);

// How a view shows its text.
struct TextStyle {
  FontNumber font = kSystemFont;
  TextFace face = kFacePlain;
  int size = 12;
  RGB16Color color = ToRGB16Color(platform::look::kText);

  friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

// The size that view resources give to small text chooses kSmallFont.
TextStyle MakeTextStyle(FontNumber font, TextFace face, int size, RGB16Color color);

platform::FontSpec ToFontSpec(FontNumber font, TextFace face, int size);
