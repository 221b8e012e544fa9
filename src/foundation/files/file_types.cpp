#include "foundation/files/file_types.h"

#include <algorithm>
#include <span>

#include "codes/foundation/files.h"
#include "foundation/resources/resources.h"
#include "foundation/text/text.h"

namespace {

constexpr size_t kExtensionLength = 3;

struct TypedExtension {
  std::string_view extension;
  FourCharCode type;
};

// Of several extensions for a type, the first is the one that files get.
constexpr TypedExtension kExchangeTypes[] = {
    {"OBR", "7QBR"_code}, {"OCF", "7QCK"_code}, {"OCM", "7QFK"_code},     {"OCO", "7QCO"_code},
    {"OCT", "7QCT"_code}, {"OCV", "7QSC"_code}, {"CRV", "7QSC"_code},     {"ODO", "7QDT"_code},
    {"OHS", "7QHS"_code}, {"OHU", "7QHA"_code}, {"HSS", "7QHA"_code},     {"OLV", "7QLS"_code},
    {"OMP", "7QLT"_code}, {"OMS", "7QMS"_code}, {"OPI", "7QIC"_code},     {"OSP", "7QSS"_code},
    {"OSR", "7QSR"_code}, {"OST", "7QST"_code}, {"OSV", "7QSV"_code},     {"OTF", "7QTF"_code},
    {"OXT", "7QXT"_code}, {"PAL", "PAL "_code}, {"KQD", kNativeFileType}, {"KVD", kNativeFileType},
    {"KQD", "7QM1"_code}, {"KQD", "7QM2"_code},
};
constexpr FourCharCode kNeverWrittenType = "PAL "_code;

constexpr TypedExtension kDocumentTypes[] = {
    {".KQD", kNativeFileType}, {".JPG", kJpegFileType}, {".ZYD", kNativeFileType}};

constexpr TypedExtension kPluginTypes[] = {
    {".7QP", "7QPI"_code}, {".7QX", "7QXM"_code}, {".7QA", "7QAM"_code}, {".7QE", "7QEM"_code},
    {".7QF", "7QFM"_code}, {".EFF", "7QFM"_code}, {".7QI", "7QIF"_code}, {".7QY", "7QYM"_code},
};

// The extension may stand anywhere in the name, as in "beach.jpg.bak".
FourCharCode FirstTypeInName(const std::filesystem::path& path, std::span<const TypedExtension> types) {
  const std::string name = UpperCase(path.filename().native());
  for (const auto& [extension, type] : types) {
    if (name.find(extension) != std::string::npos) return type;
  }
  return kBlankCode;
}

}  // namespace

ExtensionCode::ExtensionCode(std::string_view extension) : packed_(0) {
  std::string letters(extension.substr(0, kExtensionLength));
  letters.resize(sizeof packed_, ' ');
  for (const uint8_t letter : letters) {
    packed_ = packed_ << 8 | (letter >= 'a' && letter <= 'z' ? letter - 'a' + 'A' : letter);
  }
}

ExtensionCode ExtensionCode::OfFileName(const std::filesystem::path& path) {
  const std::string name = path.filename();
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

std::optional<FourCharCode> FileTypeForExtension(ExtensionCode extension) {
  const auto found = std::ranges::find(kExchangeTypes, extension.Text(), &TypedExtension::extension);
  if (found == std::end(kExchangeTypes)) return std::nullopt;
  return found->type;
}

std::optional<ExtensionCode> ExtensionForFileType(FourCharCode type) {
  const auto found = std::ranges::find(kExchangeTypes, type, &TypedExtension::type);
  if (found == std::end(kExchangeTypes) || type == kNeverWrittenType) return std::nullopt;
  return ExtensionCode(found->extension);
}

FourCharCode DocumentTypeOfName(const std::filesystem::path& path) {
  return FirstTypeInName(path, kDocumentTypes);
}

FourCharCode PluginTypeOfName(const std::filesystem::path& path) {
  return FirstTypeInName(path, kPluginTypes);
}

std::filesystem::path AddNameSuffix(const std::filesystem::path& path, std::string_view suffix) {
  constexpr size_t kLongestBase = 8;
  const std::string name = path.filename();
  const size_t dot = std::min(name.find('.'), name.size());
  const std::string addition = "_" + std::string(suffix);
  const size_t room = kLongestBase - std::min(CountCharacters(addition), kLongestBase);
  return path.parent_path() / (FirstCharacters(name.substr(0, dot), room) + addition + name.substr(dot));
}

std::filesystem::path MakePlateFileName(std::filesystem::path path, size_t plate) {
  const std::u32string letters = DecodeUtf8(GetIndexedString(kTextCmykLetters));
  return path.replace_extension(plate < letters.size() ? EncodeUtf8(letters.substr(plate, 1))
                                                       : std::to_string(plate + 1));
}
