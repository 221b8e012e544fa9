#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "core/four_char_code.h"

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

  friend bool operator==(ExtensionCode, ExtensionCode) = default;

private:
  FourCharCode packed_ = kBlankCode;
};

// The file of one printing plate, counted from 0: "beach.eps" becomes "beach.C", and after the four inks
// "beach.5".
std::filesystem::path MakePlateFileName(std::filesystem::path path, size_t plate);
