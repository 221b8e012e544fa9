#pragma once

#include <cstdint>

#include "core/geometry.h"
#include "core/region.h"
#include "graphics/colors/color.h"
#include "graphics/ports/pattern.h"
#include "platform/look.h"

enum class PenMode {
  kCopy = 8,  // the pattern, in both colours
  kOr = 9,    // only the pattern's foreground pixels
  // Flips the pattern's background pixels, or all if the pattern is kForegroundPattern, whatever the port's
  // colours are. Drawing the same again restores every pixel. Dark and light are inverted; middle tones,
  // where that would not show, move by a quarter of the range.
  kXor = 10,
  kBic = 11,  // the pattern's foreground pixels, in the background colour: it veils what lies below
};

struct PenState {
  LongPoint location;
  LongPoint size{1, 1};  // the nib hangs below and to the right of the location
  PenMode mode = PenMode::kCopy;
  Pattern pattern = kForegroundPattern;

  friend bool operator==(const PenState&, const PenState&) = default;
};

using FontNumber = int16_t;

// The stock fonts are the interface's face in the look's sizes; they ignore the text size.
inline constexpr FontNumber kSystemFont = 0;
inline constexpr FontNumber kApplicationFont = 1;  // small
inline constexpr FontNumber kSmallFont = 999;
// These follow it. FindFontNumber gives the numbers of the installed faces.
inline constexpr FontNumber kSansSerifFont = 3;
inline constexpr FontNumber kFixedPitchFont = 4;

// Any of the bits below.
using TextFace = uint8_t;

inline constexpr TextFace kFacePlain = 0;
inline constexpr TextFace kFaceBold = 1;  // semi-bold in the stock fonts
inline constexpr TextFace kFaceItalic = 2;
inline constexpr TextFace kFaceUnderline = 4;
inline constexpr TextFace kFaceOutline = 8;  // letters in the background colour, with a rim
inline constexpr TextFace kFaceStrikeOut = 0x10;
inline constexpr TextFace kFaceNarrow = 0x40;

struct TextState {
  FontNumber font = kSystemFont;
  TextFace face = kFacePlain;
  int size = 12;
};

inline constexpr LongRect kWideOpenRect{-(1 << 29), -(1 << 29), 1 << 29, 1 << 29};

// All that decides how a port draws.
struct PortState {
  LongPoint origin;  // the coordinates of the top left pixel
  Region clip = kWideOpenRect;
  RGB16Color foreColor = kBlackColor;
  RGB16Color backColor = ToRGB16Color(platform::look::kFace);
  PenState pen;
  TextState text;
};
