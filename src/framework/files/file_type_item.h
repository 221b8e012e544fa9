#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "foundation/files/file_types.h"

// An entry of a file dialog's type list.
struct FileTypeItem {
  // From a text such as "JPEG (*.jpg; *.jpe)".
  static FileTypeItem FromText(std::string text);
  static FileTypeItem AllFiles();

  bool Includes(const std::filesystem::path& path) const;

  std::string text;
  std::vector<ExtensionCode> extensions;  // the first is the one for new files; none: any file
};

// Without stray blanks, and with the type's extension added unless it has one of them.
std::filesystem::path ForceExtension(const std::filesystem::path& path, const FileTypeItem& type);
