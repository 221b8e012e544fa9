/*
 * Turns a wording into one outline, its bounds and a table of places, in ems around the point the
 * text is aligned to. LayOutText picks the typeface and script and leaves the rest to LayOutLines
 * or LayOutColumns, which both split the text with LinesOf and fill in the same layout. In points
 * v comes first and grows downwards.
 */
#include "text/items/text_layout.h"

#include <algorithm>
#include <optional>
#include <string_view>

#include "foundation/text/text.h"

namespace {

constexpr double kColumnDistance = 1.5;

// In the order in which they are looked for: Japanese and Korean also use the Chinese characters.
constexpr struct {
  char32_t first;
  char32_t last;
  TextScript script;
} kScriptRanges[] = {{0x3040, 0x30FF, TextScript::kJapanese},
                     {0xAC00, 0xD7AF, TextScript::kKorean},
                     {0x3400, 0x9FFF, TextScript::kChinese}};

// One hit is enough, so a single kana among Chinese characters makes the text Japanese.
TextScript ScriptOf(std::u32string_view text) {
  for (const auto& range : kScriptRanges) {
    const auto isInRange = [&](char32_t character) {
      return character >= range.first && character <= range.last;
    };
    if (std::ranges::any_of(text, isInRange)) return range.script;
  }
  return TextScript::kRoman;
}

// A closing CR starts no further one.
std::vector<std::u32string_view> LinesOf(std::u32string_view text) {
  std::vector<std::u32string_view> lines;
  // Runs at least once, so empty text is one empty line.
  do {
    lines.push_back(text.substr(0, text.find(U'\r')));
    text.remove_prefix(std::min(lines.back().size() + 1, text.size()));
  } while (!text.empty());
  return lines;
}

void LayOutLines(std::u32string_view text, const platform::Typeface& face, TextAlignment alignment,
                 TextLayout& layout) {
  // Left starts at 1, as from 0 the minimum would miss a bearing such as 0.098; an empty line's
  // bearing is 1 for the same reason.
  RealRect& bounds = layout.bounds = {.left = 1};
  for (const std::u32string_view line : LinesOf(text)) {
    const std::vector<platform::Glyph> glyphs = face.SetLine(line);
    double width = 0;
    double depth = 0;
    for (const platform::Glyph& glyph : glyphs) {
      width += glyph.advance;
      depth = std::max(depth, glyph.box.bottom);
      if (layout.lineTable.empty()) bounds.top = std::min(bounds.top, glyph.box.top);
    }
    const double bearing = glyphs.empty() ? 1 : glyphs.front().box.left;
    RealPoint pen = {static_cast<double>(layout.lineTable.size()), bearing};
    // For HH, 1.476 wide, the pen starts at -0.738 when centred and at -1.476 when aligned to the
    // right.
    if (alignment != TextAlignment::kLeft) pen.h = alignment == TextAlignment::kRight ? -width : -width / 2;
    bounds.left = std::min({bounds.left, bearing, pen.h});
    bounds.right = std::max(bounds.right, pen.h + width);
    bounds.bottom = pen.v + depth;

    layout.lineTable.push_back(pen);
    for (const platform::Glyph& glyph : glyphs) {
      layout.outline.Append(glyph.outline, pen);
      pen.h += glyph.advance;
    }
  }
}

double TopOfColumn(size_t length, TextAlignment alignment) {
  if (alignment == TextAlignment::kTop) return 0;
  // Three letters begin at -1 for the middle and at -2 for the bottom, where the last square's top
  // is at 0.
  return (1 - static_cast<double>(length)) / (alignment == TextAlignment::kMiddle ? 2 : 1);
}

void LayOutColumns(std::u32string_view text, const platform::Typeface& face, TextAlignment alignment,
                   TextLayout& layout) {
  layout.isReversed = layout.script != TextScript::kRoman;
  std::optional<RealRect> ink;
  RealPoint place;
  for (const std::u32string_view column : LinesOf(text)) {
    const std::vector<platform::Glyph> glyphs = face.SetApart(column);
    place.v = TopOfColumn(glyphs.size(), alignment);
    for (const platform::Glyph& glyph : glyphs) {
      // The baseline is one em below the top of the square, and the glyph is centred on the
      // column.
      const RealPoint pen = place + RealPoint{1, -glyph.advance / 2};
      layout.outline.Append(glyph.outline, pen);
      if (!glyph.box.IsEmpty()) ink = ink.value_or(glyph.box + pen).Union(glyph.box + pen);
      // One entry for each character, though a glyph may take in several, such as a letter and its
      // accent.
      layout.lineTable.insert(layout.lineTable.end(), size_t(glyph.length), place);
      place.v += 1;
    }
    layout.lineTable.push_back(place);
    place.h += layout.isReversed ? -kColumnDistance : kColumnDistance;
  }
  // Each column added an entry for its CR, but the last may have none: HH made three entries, cut
  // to two here.
  layout.lineTable.resize(text.size());
  layout.bounds = ink.value_or(RealRect{});
}

}  // namespace

TextLayout LayOutText(const Wording& wording) {
  const std::u32string text = DecodeUtf8(wording.text);
  const platform::Typeface face(FaceOrDefault(wording.face).typeface);
  // Read after FaceOrDefault, which may have just built the table and raised the version.
  TextLayout layout = {.versionOfFaces = VersionOfFaces()};
  layout.script = ScriptOf(text);
  (IsVertical(wording.alignment) ? LayOutColumns : LayOutLines)(text, face, wording.alignment, layout);
  return layout;
}
