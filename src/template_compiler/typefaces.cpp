#include "template_compiler/typefaces.h"

#include <algorithm>

#include "foundation/text/text.h"

namespace template_compiler {
namespace {

struct FaceRow {
  std::string_view family;  // these three as a source writes them
  std::string_view weight;
  std::string_view style;
  std::string_view name;  // in drawings
  std::string_view installedFamily;
  std::string_view installedStyle;
};

// The files are listed in resources/projects/CMakeLists.txt.
constexpr FaceRow kFaceRows[] = {
    {"EB Garamond 12", "400", "normal", "EBGaramond12-Regular", "EB Garamond", "12 Regular"},
    {"EB Garamond 12", "400", "italic", "EBGaramond12-Italic", "EB Garamond", "12 Italic"},
    {"Lobster Two", "700", "italic", "LobsterTwo-BoldItalic", "Lobster Two", "Bold Italic"},
    {"Quicksand", "700", "normal", "Quicksand-Bold", "Quicksand", "Bold"},
    {"League Spartan", "700", "normal", "LeagueSpartan-Bold", "League Spartan", "Bold"},
    {"League Spartan", "500", "normal", "LeagueSpartan-Medium", "League Spartan", "Medium"},
    {"Old Standard TT", "400", "normal", "OldStandardTT-Regular", "Old Standard TT", "Regular"},
    {"Old Standard TT", "400", "italic", "OldStandardTT-Italic", "Old Standard TT", "Italic"},
    {"Kaushan Script", "400", "normal", "KaushanScript-Regular", "Kaushan Script", "Regular"},
};

}  // namespace

ShippedFace& ShippedFace::Find(const Location& where, std::string family, std::string weight,
                               const std::string& style) {
  std::erase_if(family, [](char letter) { return letter == '\'' || letter == '"'; });
  if (weight == "normal") weight = "400";
  if (weight == "bold") weight = "700";
  const auto row = std::ranges::find_if(kFaceRows, [&](const FaceRow& each) {
    return each.family == family && each.weight == weight && each.style == style;
  });
  if (row == std::end(kFaceRows))
    Refuse(where, "the font '" + family + "' " + weight + " " + style +
                      " is not shipped; the README lists the nine");

  static const std::vector<platform::TypefaceName> installed = platform::InstalledTypefaces();
  const platform::TypefaceName cut = {std::string(row->installedFamily), std::string(row->installedStyle)};
  if (std::ranges::count(installed, cut) == 0)
    Refuse(where, "the file of the font " + std::string(row->name) + " is missing from the folder of fonts");
  static std::map<std::string_view, ShippedFace> faces;
  return faces.try_emplace(row->name, std::string(row->name), cut).first->second;
}

void ShippedFace::Prepare(std::string_view text) {
  std::optional<platform::Typeface> typeface;
  for (const char32_t character : DecodeUtf8(text)) {
    if (character == U'\r' || glyphs_.contains(character)) continue;
    if (!typeface) typeface.emplace(cut_);
    glyphs_.emplace(character, typeface->SetApart({&character, 1}).at(0));
  }
}

double ShippedFace::WidthOf(std::string_view line) const {
  double width = 0;
  for (const char32_t character : DecodeUtf8(line)) width += glyphs_.at(character).advance;
  return width;
}

platform::Outline ShippedFace::OutlineOf(std::string_view text, RunAlignment alignment) const {
  platform::Outline outline;
  for (RealPoint pen; !text.empty(); pen.v += 1) {
    const std::string_view line = text.substr(0, text.find('\r'));
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    pen.h = alignment == RunAlignment::kLeft ? 0 : -WidthOf(line);
    if (alignment == RunAlignment::kCenter) pen.h /= 2;
    for (const char32_t character : DecodeUtf8(line)) {
      const platform::Glyph& glyph = glyphs_.at(character);
      outline.Append(glyph.outline, pen);
      pen.h += glyph.advance;
    }
  }
  return outline;
}

}  // namespace template_compiler
