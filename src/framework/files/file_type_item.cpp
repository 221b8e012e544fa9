/*
 * Turns a type's display text into the extensions that decide which names belong to it and which
 * ending a new name gets.
 */
#include "framework/files/file_type_item.h"

#include <algorithm>
#include <utility>

#include "codes/file_chooser.h"
#include "foundation/resources/resources.h"
#include "foundation/text/text.h"

namespace fs = std::filesystem;

FileTypeItem FileTypeItem::FromText(std::string text) {
  std::vector<ExtensionCode> extensions;
  // Without a bracket, rfind gives npos and no extension is found, which makes the type include
  // every file.
  for (size_t at = text.find("*.", text.rfind('(')); at != std::string::npos; at = text.find("*.", at)) {
    at += 2;
    extensions.emplace_back(text.substr(at, text.find_first_of("; )", at) - at));
  }
  return {std::move(text), std::move(extensions)};
}

FileTypeItem FileTypeItem::AllFiles() {
  return {GetIndexedString(kTextChooserAllFiles), {}};
}

bool FileTypeItem::Includes(const fs::path& path) const {
  return extensions.empty() || std::ranges::count(extensions, ExtensionCode::OfFileName(path)) > 0;
}

fs::path ForceExtension(const fs::path& path, const FileTypeItem& type) {
  const fs::path name = TrimSpaces(path.filename().native());
  if (type.Includes(name))
    return path.parent_path() / (TrimSpaces(name.stem().native()) + name.extension().native());

  // front() is valid here, because a type without extensions includes every name and has already
  // returned above.
  const std::string dotted = name.native().ends_with('.') ? name.native() : name.native() + '.';
  return path.parent_path() / (dotted + type.extensions.front().LowerCaseText());
}
