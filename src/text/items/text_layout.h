#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "foundation/geometry/real_geometry.h"
#include "platform/outline.h"
#include "text/items/faces.h"

// Files store these numbers. With the last three the letters stand one under the other.
enum class TextAlignment : int16_t {
  kRight = -1,
  kLeft = 0,
  kCenter = 1,
  kTop = 3,
  kMiddle = 4,
  kBottom = 5
};

constexpr bool IsVertical(TextAlignment alignment) {
  return alignment >= TextAlignment::kTop;
}

// All that decides where letters stand to each other.
struct Wording {
  std::string text;  // lines end with CR
  std::string face{kDefaultFaceName};
  TextAlignment alignment = TextAlignment::kLeft;

  friend bool operator==(const Wording&, const Wording&) = default;
};

// Files store these numbers too.
enum class TextScript : int16_t { kRoman = 0, kJapanese = 1, kKorean = 3, kChinese = 25 };

// In ems, from the point that the text is aligned to.
struct TextLayout {
  platform::Outline outline;
  RealRect bounds;
  // Where each line starts on its baseline; in vertical text, the top middle of each character's square.
  std::vector<RealPoint> lineTable;
  TextScript script = TextScript::kRoman;
  bool isReversed = false;  // the columns run from right to left
  int versionOfFaces = 0;   // that it was made with
};

// Lines are one em apart and read the way of their first letter; letters follow each other without kerning. A
// face that is not installed is stood in for by the default one.
TextLayout LayOutText(const Wording& wording);
