#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "platform/font.h"
#include "platform/outline.h"

// Fonts as shapes, for lettering of any size. Lengths are in ems; the origin is where a glyph starts on the
// baseline, and v grows downward. Like Font, this is for the main thread; the outlines may go to any.

namespace platform {

// One cut of a family: "Open Sans" and "Bold Italic".
struct TypefaceName {
  std::string family;
  std::string style;

  friend auto operator<=>(const TypefaceName&, const TypefaceName&) = default;
};

// The font files in this folder count as installed. They are not read before a typeface is asked for.
void SetFontFolder(std::filesystem::path folder);

// All that have outlines, by family, and in a family from light to heavy, upright before italic. Those of the
// interface are always among them.
std::vector<TypefaceName> InstalledTypefaces();

// For showing a cut in a control.
FontSpec NearestFontSpec(const TypefaceName& name, int size);

struct Glyph {
  Outline outline;
  double advance = 0;
  BasicRect<double> box;  // of the ink; all zeros for a blank
};

struct TypefaceMetrics {
  double ascent = 0;
  double descent = 0;
  double leading = 0;
  double maxAdvance = 0;
  double underlineOffset = 0;  // below the baseline
  double underlineThickness = 0;
};

// Cheap to copy. A family that is not installed becomes the interface's.
class Typeface {
public:
  explicit Typeface(const TypefaceName& name);
  // The family's nearest cut. A missing italic is made by slanting, a missing bold by thickening.
  Typeface(const std::string& family, FontWeight weight, bool italic);

  const TypefaceMetrics& Metrics() const;
  // A glyph that the face lacks comes from the interface's, then from any font. A character that has no
  // outline anywhere is the face's box for missing ones. It lives as long as the typeface or a copy of it.
  const Glyph& GlyphOf(char32_t character) const;
  // What to add to the first one's advance when the second follows.
  double Kerning(char32_t first, char32_t second) const;

private:
  struct Loaded;
  std::shared_ptr<Loaded> loaded_;
};

}  // namespace platform
