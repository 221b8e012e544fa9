/*
 * Finds and reads source files below a folder. ReadCodeHeaders and ReadSources choose the folder
 * and the extension, and ReadAll does the walk and refuses a file that ReadSourceFile can't read.
 */
#include "resource_compiler/source_files.h"

#include <algorithm>

#include "core/failure.h"
#include "foundation/files/disk_file.h"

namespace resource_compiler {
namespace {

std::vector<SourceFile> ReadAll(const std::filesystem::path& folder, std::string_view extension) {
  std::vector<SourceFile> files;
  for (const std::filesystem::path& path : std::filesystem::recursive_directory_iterator(folder)) {
    if (path.extension() != extension) continue;
    auto file = ReadSourceFile(path);
    if (!file) Refuse({path, 1}, "this file can't be read; mend its permissions, or remove it");
    files.push_back(*std::move(file));
  }
  // Directory iteration has no fixed order; sorting makes the result the same on each machine.
  std::ranges::sort(files, {}, &SourceFile::path);
  return files;
}

}  // namespace

// A failure while reading is caught by Protect and becomes nullopt, which leaves the caller to
// choose the message.
std::optional<SourceFile> ReadSourceFile(const std::filesystem::path& path) {
  std::vector<uint8_t> bytes;
  if (Protect([&] { bytes = ReadFileContents(path); })) return std::nullopt;
  return SourceFile{path, {bytes.begin(), bytes.end()}};
}

std::vector<SourceFile> ReadCodeHeaders(const std::filesystem::path& folder) {
  std::vector<SourceFile> headers = ReadAll(folder / "codes", ".h");
  std::erase_if(headers, [](const SourceFile& header) { return header.path.filename() == "types.h"; });
  return headers;
}

std::vector<SourceFile> ReadSources(const std::filesystem::path& folder) {
  return ReadAll(folder, ".res");
}

}  // namespace resource_compiler
