/*
 * Maps font numbers to face names and to the specifications that the platform makes fonts from. An
 * installed face has the number 5000 plus its index in one list that lasts as long as the program
 * and only grows, which keeps the numbers stable. EnumerateFontFaces extends the list, and
 * FindFontNumber fills it on first use.
 */
#include "graphics/text/fonts.h"

#include <algorithm>

#include "foundation/resources/records.h"
#include "platform/look.h"

namespace {

constexpr int kFirstInstalledFont = 5000;

bool IsStockFont(FontNumber font) {
  return font == kSystemFont || font == kApplicationFont || font == kSmallFont;
}

// By their numbers: those that were installed meanwhile come last.
std::vector<std::string>& NumberedFaces() {
  static std::vector<std::string> faces;
  return faces;
}

}  // namespace

std::vector<std::string> EnumerateFontFaces() {
  std::vector<std::string> installed = platform::InstalledFaces();
  std::vector<std::string>& numbered = NumberedFaces();
  for (const std::string& face : installed) {
    // A known face keeps its place, and one that is no longer installed is not removed, since
    // either would shift the numbers behind it.
    if (std::ranges::find(numbered, face) == numbered.end()) numbered.push_back(face);
  }
  return installed;
}

FontNumber FindFontNumber(std::string_view name) {
  // Only an empty list is filled here. A face installed later is found after the next
  // EnumerateFontFaces.
  if (NumberedFaces().empty()) EnumerateFontFaces();
  const std::vector<std::string>& faces = NumberedFaces();
  const auto found = std::ranges::find(faces, name);
  // The third face in the list gets 5002.
  return found == faces.end() ? kApplicationFont : FontNumber(kFirstInstalledFont + (found - faces.begin()));
}

std::string GetFontName(FontNumber font) {
  if (font == kFixedPitchFont) return std::string(platform::kFixedPitchFace);
  if (font >= kFirstInstalledFont) {
    const auto index = size_t(font - kFirstInstalledFont);
    if (index < NumberedFaces().size()) return NumberedFaces()[index];
  }
  // Stock fonts, kSansSerifFont and numbers beyond the list all end here.
  return std::string(platform::kInterfaceFace);
}

TextStyle MakeTextStyle(FontNumber font, TextFace face, int size, RGB16Color color) {
  // The small size overrides whatever font was asked for.
  return {size == kSmallTextSize ? kSmallFont : font, face, size, color};
}

platform::FontSpec ToFontSpec(FontNumber font, TextFace face, int size) {
  using platform::FontWeight;
  const bool stock = IsStockFont(font);
  // kApplicationFont and kSmallFont share the small size. For other fonts this value goes unused.
  const int stockSize = font == kSystemFont ? platform::look::kFontSize : platform::look::kSmallFontSize;
  const FontWeight bold = stock ? FontWeight::kSemibold : FontWeight::kBold;
  // kFaceOutline has no field here; DrawStyled makes the outline by drawing repeatedly.
  return {.face = GetFontName(font),
          .size = stock ? stockSize : size,
          .weight = face & kFaceBold ? bold : FontWeight::kRegular,
          .italic = (face & kFaceItalic) != 0,
          .underline = (face & kFaceUnderline) != 0,
          .strikeOut = (face & kFaceStrikeOut) != 0,
          .narrow = (face & kFaceNarrow) != 0};
}
