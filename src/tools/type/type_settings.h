#pragma once

#include <cstdint>
#include <string>

#include "graphics/ports/port_state.h"
#include "platform/font.h"

class FieldExchange;

// Where each line lies at the clicked point. The last three run downwards. The preferences store the numbers.
enum class TypeAlignment { kRight = -1, kLeft = 0, kCentre = 1, kTop = 3, kMiddle = 4, kBottom = 5 };

struct TypeSettings {
  static constexpr int kMostLength = 9999;
  static constexpr int kLeastSpacing = -999;

  void Exchange(FieldExchange& fields);
  // Has the three lengths follow the photo, as LetteringScale tells it.
  void ScaleTo(double scale);

  std::string text = {};  // CR ends a line; not kept between runs
  std::string fontName{platform::kInterfaceFace};
  int size = 24;
  TextFace style = kFacePlain;  // bold, italic, underline, outline
  TypeAlignment alignment = TypeAlignment::kLeft;
  int leading = 0;       // from line to line; 0 leaves it to the font
  int spacing = 0;       // added between letters, in tenths
  bool inPoints = true;  // the three lengths; otherwise they are pixels
  bool antiAlias = true;
  bool showsFont = true;
  double scale = 1;  // of the photo that the lengths were chosen for
};
