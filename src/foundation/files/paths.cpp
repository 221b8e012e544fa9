/*
 * Answers questions about paths through the error_code forms of std::filesystem, so that a failed
 * lookup becomes false, nothing or a shorter list and not an exception. Names for display pass
 * through MakeValidUtf8 first, since a file name on Linux need not be valid UTF-8.
 * ConfirmReplaceFile joins the two: it looks for the file, then shows the shortened path and the
 * bare name in an alert.
 */
#include "foundation/files/paths.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <system_error>

#include "codes/foundation/files.h"
#include "foundation/services.h"
#include "foundation/text/text.h"

namespace fs = std::filesystem;

bool FileExistsAsFile(const fs::path& path) {
  std::error_code error;
  return fs::is_regular_file(path, error);
}

bool FolderExists(const fs::path& path) {
  std::error_code error;
  return fs::is_directory(path, error);
}

bool IsWritable(const fs::path& path) {
  // AT_EACCESS asks for the effective user, whose rights also decide when a file is opened.
  return faccessat(AT_FDCWD, path.c_str(), W_OK, AT_EACCESS) == 0;
}

std::optional<int64_t> GetFileSizeByPath(const fs::path& path) {
  std::error_code error;
  const auto size = static_cast<int64_t>(fs::file_size(path, error));
  return error ? std::nullopt : std::optional(size);
}

std::optional<fs::file_time_type> GetFileModTime(const fs::path& path) {
  std::error_code error;
  const fs::file_time_type time = fs::last_write_time(path, error);
  return error ? std::nullopt : std::optional(time);
}

bool SameFileLocation(const fs::path& a, const fs::path& b) {
  std::error_code error;
  const bool equivalent = fs::equivalent(a, b, error);
  // Where neither file exists, equivalent reports an error, and the normalized spelling decides:
  // "gone" and "./gone" are one place.
  return error ? a.lexically_normal() == b.lexically_normal() : equivalent;
}

std::vector<fs::path> ListFolder(const fs::path& folder) {
  std::vector<fs::path> entries;
  std::error_code error;
  // A folder that cannot be opened gives the end iterator at once, and a failed increment turns
  // into it, so the loop ends with what it has.
  for (fs::directory_iterator entry(folder, error); entry != fs::directory_iterator();
       entry.increment(error)) {
    entries.push_back(entry->path());
  }
  std::ranges::sort(entries);
  return entries;
}

std::string ReduceToFileName(const fs::path& path) {
  // "/a/b/" has no file name of its own; its parent path "/a/b" yields "b".
  return MakeValidUtf8((path.has_filename() ? path : path.parent_path()).filename().native());
}

std::string ShortenPathForMenu(const fs::path& path) {
  constexpr size_t kLongestKept = 30;
  const std::string dots = "...";
  std::string text = MakeValidUtf8(path.native());
  if (CountCharacters(text) <= kLongestKept) return text;

  const size_t firstStop = text.find('/');
  const size_t lastStop = text.rfind('/');
  // Both slashes stay, and only what lies between them gives way to the dots. With one slash or
  // none the positions are equal, and the text is left whole.
  if (firstStop < lastStop) text.replace(firstStop + 1, lastStop - firstStop - 1, dots);
  // 33 characters may pass here, as cutting at 30 and adding the dots would be no shorter.
  if (CountCharacters(text) <= kLongestKept + dots.size()) return text;
  return FirstCharacters(text, kLongestKept) + dots;
}

bool ConfirmReplaceFile(const fs::path& path) {
  if (!FileExistsAsFile(path)) return true;
  return GetServices().showAlert(
             {.number = kAlertReplaceFile, .texts = {ShortenPathForMenu(path), ReduceToFileName(path)}}) ==
         kFirstButton;
}
