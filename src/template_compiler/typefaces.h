#pragma once

#include <map>
#include <string>
#include <string_view>

#include "formats/artwork/drawing/recorded_artwork.h"
#include "platform/typeface.h"
#include "resource_compiler/source_error.h"

namespace template_compiler {

using resource_compiler::Location;
using resource_compiler::Refuse;
using resource_compiler::SourceError;

// One of the fonts that come with the program. Letters follow each other without kerning, as in a project.
class ShippedFace {
public:
  // For the main thread, as is Prepare. Refuses any other font.
  static ShippedFace& Find(const Location& where, std::string family, std::string weight,
                           const std::string& style);

  ShippedFace(std::string name, const platform::TypefaceName& cut) : name_(std::move(name)), cut_(cut) {}

  const std::string& Name() const { return name_; }
  void Prepare(std::string_view text);

  // These are for any thread, with characters that were prepared. In ems, from the point of alignment.
  double WidthOf(std::string_view line) const;
  // Lines end with CR and are one em apart, as in a project.
  platform::Outline OutlineOf(std::string_view text, RunAlignment alignment) const;

private:
  std::string name_;
  platform::TypefaceName cut_;
  std::map<char32_t, platform::Glyph> glyphs_;
};

}  // namespace template_compiler
