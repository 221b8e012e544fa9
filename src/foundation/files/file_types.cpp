/*
 * Packs file extensions into integers, so that they compare regardless of ASCII case, turns them
 * back into text, and names the files of single plates.
 */
#include "foundation/files/file_types.h"

#include "codes/foundation/files.h"
#include "foundation/resources/resources.h"
#include "foundation/text/text.h"

namespace {

constexpr size_t kExtensionLength = 3;

}  // namespace

ExtensionCode::ExtensionCode(std::string_view extension) : packed_(0) {
  // Longer extensions are cut and shorter ones padded with spaces: "jpeg" becomes "JPE".
  std::string letters(extension.substr(0, kExtensionLength));
  letters.resize(sizeof packed_, ' ');
  // Unsigned, or a byte above 127 would overwrite the letters before it with its sign.
  for (const uint8_t letter : letters) {
    packed_ = packed_ << 8 | (letter >= 'a' && letter <= 'z' ? letter - 'a' + 'A' : letter);
  }
}

ExtensionCode ExtensionCode::OfFileName(const std::filesystem::path& path) {
  const std::string name = path.filename();
  // A space after the last dot means there is no extension, as in "No. 5".
  const size_t stop = name.find_last_of(". ");
  if (stop == std::string::npos || name[stop] != '.') return {};
  return ExtensionCode(name.substr(stop + 1));
}

std::string ExtensionCode::Text() const {
  return TrimSpaces(FourCharCodeText(packed_));
}

std::string ExtensionCode::LowerCaseText() const {
  std::string text = Text();
  for (char& letter : text) {
    if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
  }
  return text;
}

std::filesystem::path MakePlateFileName(std::filesystem::path path, size_t plate) {
  // Decoded so that a letter of several bytes counts as one. Plates beyond the letters are
  // numbered from one: index 7 would give "8".
  const std::u32string letters = DecodeUtf8(GetIndexedString(kTextCmykLetters));
  return path.replace_extension(plate < letters.size() ? EncodeUtf8(letters.substr(plate, 1))
                                                       : std::to_string(plate + 1));
}
