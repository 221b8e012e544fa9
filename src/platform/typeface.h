#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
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

// All that have outlines now, by family, and in a family from light to heavy, upright before italic. Those of
// the interface are always among them.
std::vector<TypefaceName> InstalledTypefaces();

// For showing a cut in a control.
FontSpec NearestFontSpec(const TypefaceName& name, int size);

// A letter with its marks, or some letters that are drawn as one.
struct Glyph {
  Outline outline;
  double advance = 0;
  BasicRect<double> box;   // of the ink; all zeros for a blank
  int length = 1;          // in characters
  bool joinsNext = false;  // no gap may come between it and the next one to the right
  bool isMissing = false;  // it is the face's box, since no installed font has an outline for it
};

enum class Kerning { kNone, kOfFont };

struct TypefaceMetrics {
  double ascent = 0;
  double descent = 0;
  double leading = 0;
  double underlineOffset = 0;  // below the baseline
};

// Cheap to copy. A family that is not installed becomes the interface's.
class Typeface {
public:
  explicit Typeface(const TypefaceName& name);
  // The family's nearest cut. A missing italic is made by slanting, a missing bold by thickening.
  Typeface(const std::string& family, FontWeight weight, bool italic);

  const TypefaceMetrics& Metrics() const;
  // What the face lacks comes from the interface's, then from any font that has an outline for it.
  //
  // A line as it is seen from left to right, whichever way it is read: joined, with its marks in their
  // places.
  std::vector<Glyph> SetLine(std::u32string_view line, Kerning kerning = Kerning::kNone) const;
  // Each letter by itself, in the order of the text.
  std::vector<Glyph> SetApart(std::u32string_view text) const;
  // The letters that no installed font has an outline for, each once.
  std::u32string MissingLetters(std::u32string_view text) const;

private:
  struct Loaded;
  std::shared_ptr<const Loaded> loaded_;
};

}  // namespace platform
