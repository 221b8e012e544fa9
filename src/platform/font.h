#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/geometry.h"
#include "core/region.h"
#include "platform/image.h"
#include "platform/look.h"

namespace platform {

// The face of the interface. It is built into the program, because layouts are computed from its widths.
constexpr std::string_view kInterfaceFace = look::kFontFamily;
// Stands for whichever face of this kind the desktop prefers.
constexpr std::string_view kFixedPitchFace = "monospace";

enum class FontWeight { kRegular = 400, kSemibold = 600, kBold = 700 };

struct FontSpec {
  std::string face{kInterfaceFace};  // one that is not installed becomes the interface's
  int size = look::kFontSize;        // the em, in logical pixels
  FontWeight weight = FontWeight::kRegular;
  bool italic = false;
  bool underline = false;
  bool strikeOut = false;
  bool narrow = false;  // four fifths of the width

  friend auto operator<=>(const FontSpec&, const FontSpec&) = default;
};

// In logical pixels.
struct FontMetrics {
  int ascent = 0;
  int descent = 0;
  int leading = 0;  // between one line's descent and the next line's ascent
  int averageWidth = 0;
  int maxWidth = 0;

  int Height() const { return ascent + descent; }
  int LineSpacing() const { return Height() + leading; }
  int TabDistance() const { return 8 * averageWidth; }
};

enum class Alignment { kLeft, kCenter, kRight };

// Cheap to copy. For the main thread, once the toolkit runs (see FontsWithoutDisplay).
class Font {
public:
  explicit Font(const FontSpec& spec = {});

  const FontSpec& Spec() const;
  const FontMetrics& Metrics() const;
  // The advance of one line of UTF-8, the same at every screen ratio and in every control. Measure a
  // text as a whole: the widths of its letters do not add up to it.
  int Width(std::string_view text) const;
  // The lines that the text makes in this width: it breaks at '\n', between words, and inside a word that
  // is too wide by itself. The blanks at a break are dropped. An empty text is one empty line.
  std::vector<std::string> Wrap(std::string_view text, int width) const;

  // `baseline` is where the line starts, in logical pixels; `deviceClip` counts device pixels.
  void Draw(Image& image, const Region& deviceClip, LongPoint baseline, std::string_view text,
            Pixel color) const;

private:
  struct Loaded;
  std::shared_ptr<const Loaded> loaded_;
};

// Those that are installed now, sorted by name; the interface's face is always among them.
std::vector<std::string> InstalledFaces();

// While one exists, fonts and SVG work in a program that has no windows: a build tool or a test. It does
// nothing where the toolkit runs already.
class FontsWithoutDisplay {
public:
  FontsWithoutDisplay();
  ~FontsWithoutDisplay();

private:
  struct Toolkit;
  std::unique_ptr<Toolkit> toolkit_;
};

}  // namespace platform
