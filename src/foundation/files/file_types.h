#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "core/four_char_code.h"

inline constexpr FourCharCode kNativeFileType = "7QKV"_code;
inline constexpr FourCharCode kJpegFileType = "JPEG"_code;

// The first three characters of an extension, in upper case and padded with blanks: "jpeg" is "JPE".
class ExtensionCode {
public:
  ExtensionCode() = default;
  // Without the dot.
  explicit ExtensionCode(std::string_view extension);
  static ExtensionCode OfFileName(const std::filesystem::path& path);

  // Without the padding.
  std::string Text() const;
  // As people see it in the names of files.
  std::string LowerCaseText() const;
  // The three characters and a blank.
  FourCharCode AsPackedValue() const { return packed_; }

  friend bool operator==(ExtensionCode, ExtensionCode) = default;

private:
  FourCharCode packed_ = kBlankCode;
};

// The native document and the files in which features keep their settings.
std::optional<FourCharCode> FileTypeForExtension(ExtensionCode extension);
std::optional<ExtensionCode> ExtensionForFileType(FourCharCode type);

// The native type, JPEG or blanks.
FourCharCode DocumentTypeOfName(const std::filesystem::path& path);
// The kind of plug-in module that a file's name promises, or blanks.
FourCharCode PluginTypeOfName(const std::filesystem::path& path);

// "MYPICTURE.KQD" and "12" give "MYPIC_12.KQD": what stands before the first dot keeps to 8 characters.
std::filesystem::path AddNameSuffix(const std::filesystem::path& path, std::string_view suffix);
// The file of one printing plate, counted from 0: "beach.eps" becomes "beach.C", and after the four inks
// "beach.5".
std::filesystem::path MakePlateFileName(std::filesystem::path path, size_t plate);
